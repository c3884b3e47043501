-- A copy has scripts of its own.
local check = require("../check")
local Same = check.Same

Number = 1
if _gameObject.name ~= "Copies" then return end  -- the copy
_gameObject.name = "Original"
GameObject.new("Child").transform.parent = _transform

function Begin()
  Number = 2
  local copy = Object.Instantiate(_gameObject)
  local its = copy:GetComponent("Copies")
  Same(its == self, false)
  Same(its.Number, 1)
  Same(self.Number, 2)
  Same(copy.transform:Find("Child") ~= nil, true)
  Object.DestroyImmediate(its)
  Same(copy:GetComponent("Copies"), nil)
end
