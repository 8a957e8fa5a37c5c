/*
 * Describes the questions about injuries, floors and fire alarms as data, without logic of its
 * own. Each part lists the types of incidents it belongs to and its questions page by page;
 * follow-up questions sit inside the option that brings them. The id of the first aid part is
 * exported because two other places need it: an answer among the security questions shows that
 * part, and formLinks hides it for types that are not injuries.
 */
import type { Part } from './define'

/** The part about somebody who was hurt, which other parts bring when that happened. */
export const FIRST_AID = 6

/**
 * One object shared by three rows of the grid in question 5521, so a change here reaches the
 * sirens, the fire doors and the lifts at once. The row of the alarm panel takes writing instead.
 */
const result = { choices: ['Worked', 'Failed', 'Not checked'] }

/**
 * First aid lists seven types, but formLinks leaves it open only for injury and slipOrFall; for
 * the other five it stays hidden until an answer such as "Yes" to 5311 shows it. Its three pages
 * become the sequence 5401, 5403, 5404, 0, 5411, 5412, 0, 5421, 5422, 0. The follow-ups 5402 and
 * 5413 are missing from that sequence and from the map of required fields, so their own `required`
 * has to be read from the question itself. Ids are the keys of those maps, so two questions of a
 * part must not share one.
 */
export const safety: Part[] = [
  {
    id: FIRST_AID,
    title: 'First aid',
    types: [
      'injury',
      'slipOrFall',
      'theft',
      'fraud',
      'antiSocialBehaviour',
      'criminalDamage',
      'suspiciousItem',
    ],
    pages: [
      [
        {
          id: 5401,
          ask: 'Who was hurt?',
          as: 'one',
          matched: true,
          required: true,
          options: [
            'Customer',
            'Member of staff',
            'Contractor',
            {
              text: 'Child',
              asks: [{ id: 5402, ask: 'Who was with the child?', as: 'line', required: true }],
            },
          ],
        },
        { id: 5403, ask: 'Name', as: 'line' },
        { id: 5404, ask: 'Telephone', as: 'line', format: 'telephone' },
      ],
      [
        {
          id: 5411,
          ask: 'Where are they hurt?',
          as: 'several',
          required: true,
          options: [
            { text: 'Head', score: 5 },
            { text: 'Arm or hand', score: 2 },
            { text: 'Leg or foot', score: 2 },
            { text: 'Back', score: 4 },
            { text: 'Somewhere else', score: 1 },
          ],
        },
        {
          id: 5412,
          ask: 'Was an ambulance called?',
          as: 'one',
          required: true,
          options: [
            {
              text: 'Yes',
              asks: [{ id: 5413, ask: 'When did it arrive?', as: 'moment', format: 'dayAndTime' }],
              score: 3,
            },
            'No',
          ],
        },
      ],
      [
        {
          id: 5421,
          ask: 'What do they say happened?',
          as: 'formattedText',
          hint: 'In their own words, if you can.',
        },
        {
          id: 5422,
          ask: 'Signature of the person who was hurt',
          as: 'signature',
          hint: 'Or of whoever is with them.',
        },
      ],
    ],
  },
  {
    id: 10,
    title: 'The floor',
    types: ['slipOrFall', 'spillage'],
    pages: [
      [
        {
          id: 5431,
          ask: 'How safe is the floor now?',
          as: 'rating',
          required: true,
          hint: 'Red: closed off. Amber: a sign is up. Green: dry and clean.',
        },
        { id: 5432, ask: 'Photos of the floor', as: 'files', hint: 'Before it is cleaned, if you can.' },
      ],
    ],
  },
  {
    id: 11,
    title: 'The alarm',
    types: ['fireAlarm'],
    pages: [
      [
        {
          id: 5501,
          ask: 'When did the alarm go off?',
          as: 'moment',
          format: 'dayAndTime',
          required: true,
        },
        {
          id: 5502,
          ask: 'What set it off?',
          as: 'dropDown',
          matched: true,
          required: true,
          options: [
            'Smoke or fire',
            'Cooking',
            'Building work',
            { text: 'Somebody broke the glass', asks: [{ id: 5503, ask: 'At which point?', as: 'line' }] },
            'A fault',
            "Don't know",
          ],
        },
      ],
      [
        {
          id: 5511,
          ask: 'Was the building cleared?',
          as: 'one',
          required: true,
          options: [
            {
              text: 'All of it',
              asks: [
                { id: 5512, ask: 'How many minutes did it take?', as: 'line', format: 'digits', digits: 3 },
              ],
            },
            { text: 'A part', asks: [{ id: 5513, ask: 'Which part?', as: 'line', required: true }] },
            'No',
          ],
        },
        {
          id: 5521,
          ask: 'Did everything work?',
          as: 'grid',
          grid: {
            columns: ['What', 'Should', 'Result'],
            rows: [
              ['Sirens', 'Sound on every floor', result],
              ['Fire doors', 'Close by themselves', result],
              ['Lifts', 'Stop at the ground floor', result],
              ['Alarm panel', 'Name the zone', { write: true }],
            ],
          },
        },
      ],
    ],
  },
]
