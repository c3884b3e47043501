local check = require("../check")
local Same, Near, Fails = check.Same, check.Near, check.Fails

local ball = self.gameObject
ball:AddComponent(SphereCollider)
local body = ball:AddComponent(Rigidbody)
ball.transform.position = Vector3.new(0, 1, 0)
GameObject.new("Floor", {BoxCollider}).transform.position = Vector3.new(0, -0.5, 0)

body.drag = 0.25
Same(body.linearDamping, 0.25)
body.velocity = Vector3.right
Same(body.linearVelocity, Vector3.right)
Same(ForceMode.Acceleration, 5)
body.mass = 2
body.useGravity = false
body.velocity = Vector3.zero
body:AddForce()  -- without a force there is none
body:AddForce(0, 4, 0)
Near(body:GetAccumulatedForce().y, 4)
body:AddForce(Vector3.up, ForceMode.Impulse)
Near(body:GetAccumulatedForce().y, 54)  -- an impulse is the force of one step
Same(body:GetAccumulatedForce(-1), body:GetAccumulatedForce())
Fails("AddForce(this Rigidbody, String)", body.AddForce, body, "up")
Fails("'self' cannot be null", body.Sleep)
local isHit, hit = body:SweepTest(Vector3.down, 5)
Same(isHit, true)
Same(hit.transform.name, "Floor")
Same(#body:SweepTestAll(Vector3.up), 0)
Same(ball:GetComponent(Collider).attachedRigidbody == body, true)

body.useGravity = true
body:SetDensity(100)

-- It hears of what its own node meets, and may end what it hears from.
print("waits")
local kept
function CollisionBegin(collision)
  Same(collision.transform.name, "Floor")
  Same(collision.rigidbody, nil)
  Same(#collision.contacts, collision.contactCount)
  Near(collision.contacts[1].normal.y, 1)
  Same(collision:GetContact(0).thisCollider == ball:GetComponent(Collider), true)
  Same(collision:GetContact(collision.contactCount), nil)
  Physics.Simulate(0.02)  -- not while the world takes a step
  kept = collision
  Object.Destroy(collision.gameObject)
end
function Tick()
  if not kept or ball.transform.position.y > 0 then return end  -- it falls on
  Same(kept.collider, nil)
  Same(kept.contacts[1].otherCollider, nil)
  kept = nil
  print("done")
end
