/**
 * What is asked about somebody who was hurt: each answer by the name under which it is sent, with the one under which
 * the server keeps it.
 */
export const choiceNames = {
  first_aid_val: 'first_aid',
  eyeinjury_val: 'eye_injury',
  eyelost: 'eye_injury_los',
  lossconsciousness: 'loss_cons',
  rrqresuscitation: 'require_resec',
  taken_f_scene: 'scene_taken',
  hospitalised: 'scene_taken_hosp_duration',
} as const
export const textNames = {
  whoadministered: 'first_aid_administered',
  first_aid_des: 'first_aid_details',
  lossconsciousness_des: 'loss_cons_reason',
  rrqresuscitation_admin: 'require_resec_administered',
  hospital_name: 'scene_taken_hosp',
} as const

export type ChoiceName = keyof typeof choiceNames
export type TextName = keyof typeof textNames

/** The parts of the body by their numbers, with the names under which is sent what hurts there. */
export const regionNames = {
  1: 'head_arry',
  2: 'leftarm_arry',
  3: 'rigtharm_arry',
  4: 'body_arry',
  5: 'leftleg_arry',
  6: 'rightleg_arry',
} as const

export type RegionNumber = keyof typeof regionNames
export const regionNumbers = Object.keys(regionNames).map(Number) as RegionNumber[]
