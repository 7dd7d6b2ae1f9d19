import { Icon } from '@client/ui-kit/icons/icon';
import { Home_Fill } from '@client/ui-kit/icons/generated/Home_Fill';
import { Bookmark_Fill } from '@client/ui-kit/icons/generated/Bookmark_Fill';
import { Star_Fill } from '@client/ui-kit/icons/generated/Star_Fill';
import { Lock_Fill } from '@client/ui-kit/icons/generated/Lock_Fill';
import { Confetti_Fill } from '@client/ui-kit/icons/generated/Confetti_Fill';
import { Heart_Fill } from '@client/ui-kit/icons/generated/Heart_Fill';
import { Ribbon_Fill } from '@client/ui-kit/icons/generated/Ribbon_Fill';
import { Phone_Fill } from '@client/ui-kit/icons/generated/Phone_Fill';
import { Twinkle_Fill } from '@client/ui-kit/icons/generated/Twinkle_Fill';
import { Bullhorn_Fill } from '@client/ui-kit/icons/generated/Bullhorn_Fill';
import { Hipaa } from '@client/ui-kit/icons/generated/Hipaa';
import { Tooth_Fill } from '@client/ui-kit/icons/generated/Tooth_Fill';
import { Health_Fill } from '@client/ui-kit/icons/generated/Health_Fill';
import { HeartHealth_Fill } from '@client/ui-kit/icons/generated/HeartHealth_Fill';
import { Emergency_Fill } from '@client/ui-kit/icons/generated/Emergency_Fill';
import { Beaker_Fill } from '@client/ui-kit/icons/generated/Beaker_Fill';
import { Syringe_Fill } from '@client/ui-kit/icons/generated/Syringe_Fill';
import { Atom_Fill } from '@client/ui-kit/icons/generated/Atom_Fill';
import { Germ_Fill } from '@client/ui-kit/icons/generated/Germ_Fill';
import { Bandage_Fill } from '@client/ui-kit/icons/generated/Bandage_Fill';
import { Hospital_Fill } from '@client/ui-kit/icons/generated/Hospital_Fill';
import { Pill_Fill } from '@client/ui-kit/icons/generated/Pill_Fill';
import { TestTube_Fill } from '@client/ui-kit/icons/generated/TestTube_Fill';
import { Security_Fill } from '@client/ui-kit/icons/generated/Security_Fill';
import { HealthAndSafety_Fill } from '@client/ui-kit/icons/generated/HealthAndSafety_Fill';
import { Dropper_Fill } from '@client/ui-kit/icons/generated/Dropper_Fill';
import { Mask_Fill } from '@client/ui-kit/icons/generated/Mask_Fill';
import { FirstAid_Fill } from '@client/ui-kit/icons/generated/FirstAid_Fill';
import { PillBottle_Fill } from '@client/ui-kit/icons/generated/PillBottle_Fill';
import { Stethoscope_Fill } from '@client/ui-kit/icons/generated/Stethoscope_Fill';
import { HospitalSign_Fill } from '@client/ui-kit/icons/generated/HospitalSign_Fill';
import { Moon_Fill } from '@client/ui-kit/icons/generated/Moon_Fill';
import { Magic_Fill } from '@client/ui-kit/icons/generated/Magic_Fill';
import { Bone_Fill } from '@client/ui-kit/icons/generated/Bone_Fill';
import { ThumbsUp_Fill } from '@client/ui-kit/icons/generated/ThumbsUp_Fill';
import { Hand_Fill } from '@client/ui-kit/icons/generated/Hand_Fill';
import { Folder_Fill } from '@client/ui-kit/icons/generated/Folder_Fill';
import { Chat_Fill } from '@client/ui-kit/icons/generated/Chat_Fill';
import { Apple_Fill } from '@client/ui-kit/icons/generated/Apple_Fill';
import { Flag_Fill } from '@client/ui-kit/icons/generated/Flag_Fill';
import { Billing_Fill } from '@client/ui-kit/icons/generated/Billing_Fill';
import { Savings_Fill } from '@client/ui-kit/icons/generated/Savings_Fill';
import { BarGraph_Fill } from '@client/ui-kit/icons/generated/BarGraph_Fill';
import { PieGraph_Fill } from '@client/ui-kit/icons/generated/PieGraph_Fill';
import { User_Fill } from '@client/ui-kit/icons/generated/User_Fill';
import { Group_Fill } from '@client/ui-kit/icons/generated/Group_Fill';
import { Headset_Fill } from '@client/ui-kit/icons/generated/Headset_Fill';
import { Briefcase_Fill } from '@client/ui-kit/icons/generated/Briefcase_Fill';
import { Lifebuoy_Fill } from '@client/ui-kit/icons/generated/Lifebuoy_Fill';
import { Lightbulb_Fill } from '@client/ui-kit/icons/generated/Lightbulb_Fill';
import { Flame_Fill } from '@client/ui-kit/icons/generated/Flame_Fill';
import { Rocket_Fill } from '@client/ui-kit/icons/generated/Rocket_Fill';
import { Lightning_Fill } from '@client/ui-kit/icons/generated/Lightning_Fill';
import { Mountain_Fill } from '@client/ui-kit/icons/generated/Mountain_Fill';
import { Crown_Fill } from '@client/ui-kit/icons/generated/Crown_Fill';
import { Diamond_Fill } from '@client/ui-kit/icons/generated/Diamond_Fill';
import { Tree_Fill } from '@client/ui-kit/icons/generated/Tree_Fill';
import { Drop_Fill } from '@client/ui-kit/icons/generated/Drop_Fill';
import { Leaf_Fill } from '@client/ui-kit/icons/generated/Leaf_Fill';
import { Flower_Fill } from '@client/ui-kit/icons/generated/Flower_Fill';

/**
 * The pictograms that a space or a user group can carry, in the order of their pickers. The keys are stored
 * with spaces and groups, so they stay as they are.
 */
export const SpaceIcons: ReadonlyMap<string, Icon> = new Map([
  ['home', Home_Fill],
  ['bookmark', Bookmark_Fill],
  ['star', Star_Fill],
  ['lock', Lock_Fill],
  ['confetti', Confetti_Fill],
  ['heart', Heart_Fill],
  ['award', Ribbon_Fill],
  ['phone', Phone_Fill],
  ['twinkle', Twinkle_Fill],
  ['bull-horn', Bullhorn_Fill],
  ['hipaa', Hipaa],
  ['tooth', Tooth_Fill],
  ['health', Health_Fill],
  ['heart-health', HeartHealth_Fill],
  ['emergency', Emergency_Fill],
  ['beaker', Beaker_Fill],
  ['syringe', Syringe_Fill],
  ['atom', Atom_Fill],
  ['germ', Germ_Fill],
  ['bandage', Bandage_Fill],
  ['hospitals', Hospital_Fill],
  ['pill', Pill_Fill],
  ['test-tube', TestTube_Fill],
  ['security', Security_Fill],
  ['health-and-safety', HealthAndSafety_Fill],
  ['dropper', Dropper_Fill],
  ['mask', Mask_Fill],
  ['first-aid-kit', FirstAid_Fill],
  ['pill-bottle', PillBottle_Fill],
  ['stethoscope', Stethoscope_Fill],
  ['hospital-sign', HospitalSign_Fill],
  ['moon', Moon_Fill],
  ['magic', Magic_Fill],
  ['bone', Bone_Fill],
  ['thumbs-up', ThumbsUp_Fill],
  ['hand', Hand_Fill],
  ['folder', Folder_Fill],
  ['message-bubble', Chat_Fill],
  ['apple', Apple_Fill],
  ['flag', Flag_Fill],
  ['billing', Billing_Fill],
  ['savings', Savings_Fill],
  ['bar-graph', BarGraph_Fill],
  ['pie-chart', PieGraph_Fill],
  ['person', User_Fill],
  ['group', Group_Fill],
  ['headset', Headset_Fill],
  ['briefcase', Briefcase_Fill],
  ['lifebuoy', Lifebuoy_Fill],
  ['lightbulb', Lightbulb_Fill],
  ['fire', Flame_Fill],
  ['rocket', Rocket_Fill],
  ['lightning-bolt', Lightning_Fill],
  ['mountain', Mountain_Fill],
  ['crown', Crown_Fill],
  ['diamond', Diamond_Fill],
  ['tree', Tree_Fill],
  ['droplet', Drop_Fill],
  ['leaf', Leaf_Fill],
  ['flower', Flower_Fill],
]);
