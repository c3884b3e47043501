local check = require("../check")
local Same, Fails = check.Same, check.Fails

-- One without a controller has nothing to play, and answers all the same.
local animator = GameObject.new("Door", {Animator}):GetComponent(Animator)
Same(animator.isInitialized, false)
Same(animator.hasRootMotion, false)
Same(animator.velocity, Vector3.zero)
Same(animator:GetCurrentAnimatorStateInfo(0):IsName("Open"), false)
animator:Play("Open")
animator:InterruptMatchTarget()
animator.rootPosition = Vector3.up
Same(animator.transform.position, Vector3.up)
Same(animator.playbackTime, -1)
Fails("\tPlay(this Animator, Double)\n\tPlay(this Animator, Double, Double)\n\tPlay(this Animator, Double, Double, Double)\n" ..
      "\tPlay(this Animator, String)\n\tPlay(this Animator, String, Double)\n\tPlay(this Animator, String, Double, Double)\n",
      animator.Play, animator, 5, "Open")
Fails("GetBool(this Animator, Boolean)", animator.GetBool, animator, true)
Fails("SetLookAtWeight(this Animator, Double, Double, Double, Double, Double)", animator.SetLookAtWeight, animator,
      1, 1, 1, 1, 1, 1)
