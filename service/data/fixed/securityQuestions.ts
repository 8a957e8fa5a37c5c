/** What people can be asked when they forgot their password, for the first and the second question. */
export const securityQuestions = [
  {
    1: 'What was the name of your first pet?',
    2: 'In which street did you live as a child?',
    3: 'Who was your favourite teacher?',
  },
  {
    11: 'In which town were you born?',
    12: 'What was your first job?',
    13: 'Which book would you take to an island?',
  },
] as const
