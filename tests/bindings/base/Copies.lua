-- A copy has scripts of its own.
local check = require("../check")
local Same = check.Same

Number, Woken, Enabled = 1, 0, 0
function Wake() Woken = Woken + 1 end
function Enable() Enabled = Enabled + 1 end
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

  -- One can be called from the moment it is added, wherever that is.
  local hidden = GameObject.new("Hidden")
  hidden:SetActive(false)
  local added = hidden:AddComponent(Copies)
  Same(added.Number, 1)
  Same(added.Woken .. " " .. added.Enabled, "1 0")
  hidden:SetActive(true)
  Same(added.Woken .. " " .. added.Enabled, "1 1")
end
