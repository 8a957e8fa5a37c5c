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
    options: { 1: 'Head', 2: 'Left arm', 3: 'Right arm', 4: 'Body', 5: 'Left leg', 6: 'Right leg' },
  },
}
