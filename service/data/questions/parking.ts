/*
 * Plain data for two parts of the form, one about a vehicle and one about lost property; formTabs
 * turns each into a fieldset of the Details tab under its id.
 */
import type { Part } from './define'

/** Asks for a number plate, which people write with and without blanks. */
export const REGISTRATION = 5601

/**
 * The questions 5613 and 5614 hang on the answer "Yes" to 5612, so the sequence of part 13 is only
 * 5611, 5612, 0.
 */
export const parking: Part[] = [
  {
    id: 12,
    title: 'The vehicle',
    types: ['vehicle'],
    group: 2,
    pages: [
      [
        { id: REGISTRATION, ask: 'Registration number', as: 'line', matched: true, required: true },
        { id: 5602, ask: 'Photo of the number plate', as: 'photo' },
        { id: 5603, ask: 'Since when has it been there?', as: 'moment', format: 'day' },
      ],
    ],
  },
  {
    id: 13,
    title: 'The property',
    types: ['lostProperty'],
    pages: [
      [
        { id: 5611, ask: 'What is it?', as: 'text', required: true },
        {
          id: 5612,
          ask: 'Do you know the owner?',
          as: 'one',
          options: [
            {
              text: 'Yes',
              asks: [
                { id: 5613, ask: 'E-mail of the owner', as: 'line', format: 'email' },
                { id: 5614, ask: 'Postcode of the owner', as: 'line', format: 'postcode' },
              ],
            },
            'No',
          ],
        },
      ],
    ],
  },
]
