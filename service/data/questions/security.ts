/*
 * Describes the questions about theft, fraud, behaviour, damage and suspicious items as data. One
 * incident can draw on several parts: for theft these are the goods, what was seen and, once
 * somebody was hurt, first aid from the safety questions. Two pieces stand apart from the list,
 * the camera question and the description of a person, and are put into their parts by reference,
 * so they have to be declared before it.
 */
import type { Part, Question } from './define'
import { FIRST_AID } from './safety'

/**
 * Stands last in part 5 and, unlike 5101 and 5105 there, is not marked for theft alone, so it goes
 * with all five types of that part. Only "Yes" brings 5302 and 5303; the other two answers end the
 * matter.
 */
const camera: Question = {
  id: 5301,
  ask: 'Did a camera see it?',
  as: 'one',
  options: [
    {
      text: 'Yes',
      asks: [
        { id: 5302, ask: 'Which camera?', as: 'line', hint: 'Its number, or where it hangs.' },
        {
          id: 5303,
          ask: 'What time does the recording show?',
          as: 'line',
          format: 'clock',
          hint: 'Camera clocks are often some minutes off.',
        },
      ],
    },
    'No',
    "Don't know yet",
  ],
}

/**
 * Question 5211 repeats these under `again`, with a limit of 6, while the count itself has two
 * digits: twelve people can be reported though not all of them described. The ids are the same in
 * each repetition, so an id alone does not tell whose description an answer belongs to.
 */
const description: Question[] = [
  {
    id: 5212,
    ask: 'What did this person look like?',
    as: 'text',
    required: true,
    hint: 'Clothes, height, hair, anything special.',
  },
  {
    id: 5213,
    ask: 'How old, roughly?',
    as: 'dropDown',
    options: ['Under 12', '12 to 17', '18 to 30', '31 to 60', 'Over 60'],
  },
  { id: 5214, ask: 'Photo', as: 'photo' },
]

/**
 * Parts reach formTabs with the same place, so among themselves they keep the order of the list
 * they are passed in. Part 2 names an outcome besides its types, which no other part here does. In
 * part 5 the questions nest three deep: "Hidden" in 5101 asks 5102, and "In a bag" there asks
 * 5103. The sequence of that part is still just 5101, 5105, 5311, 5301, 0. "Yes" to 5311 names the
 * first aid part by its constant, so renumbering that part needs no change here.
 */
export const security: Part[] = [
  {
    id: 2,
    title: 'The goods',
    types: ['theft', 'fraud'],
    outcomes: ['goodsRecovered'],
    pages: [[{ id: 5003, ask: 'Where were the goods found?', as: 'line' }]],
  },
  {
    id: 3,
    title: 'The payment',
    types: ['fraud'],
    pages: [
      [
        {
          id: 5121,
          ask: 'What was false?',
          as: 'longList',
          matched: true,
          required: true,
          options: ['Card', 'Banknote', 'Refund or receipt', 'Voucher', 'Identity'],
        },
        {
          id: 5122,
          ask: 'Last four digits of the card',
          as: 'line',
          format: 'digits',
          digits: 4,
          refusal: 'Please enter only the last four digits.',
        },
      ],
    ],
  },
  {
    id: 4,
    title: 'What they did',
    types: ['antiSocialBehaviour'],
    pages: [
      [
        {
          id: 5201,
          ask: 'What did they do?',
          as: 'several',
          matched: true,
          required: true,
          options: [
            { text: 'Shouted or swore', score: 1 },
            { text: 'Threatened somebody', score: 4 },
            { text: 'Drank or took drugs', score: 2 },
            { text: 'Begged', score: 1 },
            { text: 'Refused to leave', score: 2 },
          ],
        },
      ],
      [
        {
          id: 5211,
          ask: 'How many were there? Add those you can describe.',
          as: 'line',
          format: 'digits',
          digits: 2,
          again: { questions: description, limit: 6 },
        },
      ],
      [
        {
          id: 5221,
          ask: 'Have you seen this before?',
          as: 'one',
          options: [
            {
              text: 'Yes',
              asks: [
                {
                  id: 5222,
                  ask: 'When does it usually happen?',
                  as: 'timetable',
                  hint: 'It helps to plan patrols.',
                },
              ],
            },
            'No',
          ],
        },
      ],
    ],
  },
  {
    id: 5,
    title: 'What was seen',
    types: ['theft', 'fraud', 'antiSocialBehaviour', 'criminalDamage', 'suspiciousItem'],
    pages: [
      [
        {
          id: 5101,
          types: ['theft'],
          ask: 'How were the goods taken?',
          as: 'one',
          matched: true,
          required: true,
          options: [
            'Carried past the tills',
            {
              text: 'Hidden',
              asks: [
                {
                  id: 5102,
                  ask: 'Where were they hidden?',
                  as: 'one',
                  required: true,
                  options: [
                    {
                      text: 'In a bag',
                      asks: [
                        {
                          id: 5103,
                          ask: 'Was the bag lined with foil?',
                          as: 'one',
                          options: [
                            {
                              text: 'Yes',
                              hint: 'Please keep the bag for the police.',
                              score: 3,
                            },
                            'No',
                          ],
                        },
                      ],
                    },
                    'Under clothes',
                    'In a pushchair',
                  ],
                },
              ],
            },
            { text: 'Security tag removed', score: 2 },
            { text: 'Grabbed and run', score: 2 },
          ],
        },
        {
          id: 5105,
          types: ['theft'],
          ask: 'Which goods?',
          as: 'several',
          options: ['Alcohol', 'Clothing', 'Cosmetics', 'Electronics', 'Food', 'Something else'],
        },
        {
          id: 5311,
          ask: 'Was anybody hurt?',
          as: 'one',
          required: true,
          options: [{ text: 'Yes', shows: [FIRST_AID], score: 5 }, 'No'],
        },
        camera,
      ],
    ],
  },
  {
    id: 8,
    title: 'The damage',
    types: ['criminalDamage'],
    pages: [
      [
        { id: 5231, ask: 'What is damaged?', as: 'text', required: true },
        { id: 5232, ask: 'Photo of the damage', as: 'file', hint: 'Close enough to see it well.' },
      ],
    ],
  },
  {
    id: 9,
    title: 'The item',
    types: ['suspiciousItem'],
    pages: [
      [
        { id: 5241, ask: 'What does it look like?', as: 'text', required: true },
        {
          id: 5242,
          ask: 'Has the area been cleared?',
          as: 'one',
          required: true,
          options: ['Yes', { text: 'No', hint: 'Clear it first. Keep away and use no radio near the item.' }],
        },
      ],
    ],
  },
]
