const head = {
  1: 'Forehead',
  2: 'Face',
  3: 'Nose',
  4: 'Mouth and teeth',
  5: 'Ear',
  6: 'Back of the head',
  7: 'Neck',
}
const arm = { 1: 'Shoulder', 2: 'Elbow', 3: 'Forearm', 4: 'Wrist', 5: 'Hand', 6: 'Fingers' }
const body = { 1: 'Chest', 2: 'Belly', 3: 'Back', 4: 'Ribs', 5: 'Hip' }
const leg = { 1: 'Thigh', 2: 'Knee', 3: 'Shin', 4: 'Ankle', 5: 'Foot', 6: 'Toes' }

/** Offenders, victims and witnesses, and what is asked about injuries by part of the body. */
export default {
  offender: { 2565: 'Offender' },
  victim: { 2: { text: 'First name', required: true }, 3: 'Last name' },
  witness: { 2: { text: 'First name', required: true }, 3: 'Last name', 2641: 'Witness' },
  injury: {
    question: {
      1: 'Was the head injured?',
      2: 'Was the left arm injured?',
      3: 'Was the right arm injured?',
      4: 'Was the body injured?',
      5: 'Was the left leg injured?',
      6: 'Was the right leg injured?',
    },
    // The places within each of these parts.
    options: { 1: head, 2: arm, 3: arm, 4: body, 5: leg, 6: leg },
  },
}
