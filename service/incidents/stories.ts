/*
 * Holds the material that invented incident reports are made of: kinds of products, goods with
 * prices, and stories grouped by category. A story is a set of choices, not a finished report;
 * whoever writes a report draws one entry from each list. Entries are drawn with equal chance, so
 * one that stands in a list twice comes up twice as often. The names of categories, outcomes and
 * types are keys of the tables in the categories data, which turn them into ids.
 */
import { outcomeIds, typeIds, type categoryIds } from '../data/categories'

/** What is stolen, lost or damaged. */
export const productKinds = {
  1: 'Clothing',
  2: 'Shoes',
  3: 'Cosmetics',
  4: 'Electronics',
  5: 'Food and drink',
  6: 'Jewellery',
  7: 'Toys',
  8: 'Tools',
}

/** Goods by their kind, with maker, size and price in pence. */
export const goods: [kind: number, name: string, brand: string, size: string, value: number][] = [
  [1, 'Down jacket', 'Fellwright', 'M', 18_900],
  [1, 'Wool coat', 'Harrow & Lyle', 'L', 22_500],
  [1, 'Jeans', 'Dunmore Denim', '32', 7_900],
  [2, 'Running shoes', 'Strideon', '9', 11_500],
  [2, 'Leather boots', 'Harrow & Lyle', '7', 14_900],
  [3, 'Perfume 50 ml', 'Maison Orvel', '', 8_450],
  [3, 'Razor blades', 'Keenline', '8 pieces', 1_650],
  [4, 'Headphones', 'Auralis', '', 24_900],
  [4, 'Phone case', 'Brackwater', '', 2_499],
  [4, 'Games console', 'Kestrel', '', 42_900],
  [5, 'Whisky', 'Glen Tarrow', '70 cl', 3_800],
  [5, 'Steak', '', '400 g', 1_150],
  [6, 'Watch', 'Hallmere', '', 15_900],
  [7, 'Building bricks', 'Clickets', '', 6_499],
  [8, 'Cordless drill', 'Torvald', '', 9_900],
]

/**
 * These three follow the keys of the id tables, so a name that is added or renamed there is
 * checked here by the compiler.
 */
type Category = keyof typeof categoryIds
type Outcome = keyof typeof outcomeIds
type Type = keyof typeof typeIds

/** A kind of report as it is written again and again. */
export interface Story {
  /**
   * Looked up in `typeIds` when a report is saved, so it has to be a key and not a text to show.
   */
  type: Type
  /**
   * Repeats are weights: theft names `goodsNotRecovered` twice among five, so two of five thefts
   * end that way on average. The list must not be empty, since a draw from it would give undefined
   * and no outcome id.
   */
  outcomes: Outcome[]
  /** How often it happens beside the others of its category. */
  often: number
  /** Title and description; {place} is where in the venue it was. */
  texts: [title: string, description: string][]
  /**
   * Drawn like the outcomes: [1, 2, 2, 3] gives a 2 in half of the reports. Left out, the report
   * has no priority, as with parking and checks.
   */
  priorities?: number[]
  /**
   * Also decides the score, which is ten times the severity plus 0 to 9: a 3 becomes 30 to 39.
   * Left out, the report has neither, as with safety and checks.
   */
  severities?: number[]
  /** Goods were involved. */
  goods?: true
  /** The police have a number for it. */
  police?: true
  /** The reporter's way was recorded. */
  walked?: true
  /**
   * Possible answers by the id of the question. Ids are asked in ascending order, whatever their
   * order here. The first is always asked, and the later ones only if the answer to the first is
   * exactly "Fail", so that word must not be changed here alone.
   */
  answers?: Record<number, string[]>
}

/**
 * Returns what it gets and is there for the types: the compiler checks that each category has its
 * list and that each type and outcome exists, and reads the short lists of texts as pairs.
 */
const shown = (stories: Record<Category, Story[]>) => stories

/**
 * `often` counts only within its own category: a spillage with 4 of 14 in safety is about as
 * frequent there as a fraud with 2 of 20 is rare in security. It has to be a whole number, as it
 * becomes the length of an array, and each category needs at least one story above zero. Write
 * {place} at most once in a title and once in a description, because only the first is replaced.
 * For the fire door one answer in four is "Fail" on average, and only then is a reason from 5002
 * added.
 */
export const stories = shown({
  security: [
    {
      type: 'theft',
      outcomes: [
        'goodsRecovered',
        'goodsNotRecovered',
        'goodsNotRecovered',
        'policeInformed',
        'askedToLeave',
      ],
      often: 9,
      texts: [
        [
          'Goods taken past the tills',
          'A man in a grey hooded top took the goods near the {place} and left without paying. Staff followed him to the taxi rank, where he dropped the bag.',
        ],
        [
          'Tags removed in a changing room',
          'Two women took six items into a changing room and came out with two. Four cut tags were found behind the mirror.',
        ],
        [
          'Trolley pushed out through the {place}',
          'The alarm went off and the trolley was left outside. One bag is missing. The camera above the door has a clear picture.',
        ],
      ],
      priorities: [1, 2, 2, 3],
      severities: [1, 2, 2, 3],
      goods: true,
      answers: {
        5003: [
          'In a bag behind the lifts',
          'On the person',
          'In a planter outside',
          'Under a car on level 1',
        ],
      },
    },
    {
      type: 'fraud',
      outcomes: ['cardKept', 'goodsNotRecovered', 'policeInformed'],
      often: 2,
      texts: [
        [
          'Refund with a false receipt',
          'The receipt number belongs to another shop. The customer left when the manager was called.',
        ],
        [
          'Card reported stolen',
          'The bank asked us to keep the card. It lies in the safe of the control room.',
        ],
      ],
      priorities: [2, 3],
      severities: [1, 2],
      goods: true,
    },
    {
      type: 'antiSocialBehaviour',
      outcomes: ['askedToLeave', 'askedToLeave', 'policeInformed'],
      often: 6,
      texts: [
        [
          'Group shouting at customers',
          'Five or six teenagers near the {place} shouted at customers and threw drinks. They left when two officers spoke to them.',
        ],
        ['Begging at the {place}', 'He was offered the number of the shelter and moved on.'],
        [
          'Drunk and aggressive',
          'He swore at the staff of the coffee bar and refused to go. A second officer came, and he was walked to the street.',
        ],
      ],
      priorities: [1, 2, 2, 3],
      severities: [1, 1, 2],
    },
    {
      type: 'criminalDamage',
      outcomes: ['policeInformed'],
      often: 2,
      texts: [
        [
          'Window broken',
          'One pane beside the {place} is cracked from top to bottom. It is taped off and the glazier comes tomorrow.',
        ],
        ['Paint on the wall', 'Three tags in blue paint, about two metres wide. Photos are attached.'],
      ],
      priorities: [2, 3],
      severities: [2, 3],
      police: true,
    },
    {
      type: 'suspiciousItem',
      outcomes: ['policeInformed'],
      often: 1,
      texts: [
        [
          'Rucksack without an owner',
          'A black rucksack stood by the {place} for forty minutes. The area was cleared. The owner came back before the police arrived.',
        ],
      ],
      priorities: [3],
      severities: [2, 3],
      police: true,
    },
  ],
  safety: [
    {
      type: 'slipOrFall',
      outcomes: ['firstAid', 'firstAid', 'madeSafe', 'hospital'],
      often: 5,
      texts: [
        [
          'Customer slipped',
          'An elderly woman slipped near the {place}. She has a bruised wrist and went home with her daughter.',
        ],
        [
          'Child fell on the stairs',
          'A graze on the knee, cleaned and covered. The father signed the first aid book.',
        ],
      ],
      priorities: [2, 3],
    },
    {
      type: 'injury',
      outcomes: ['firstAid', 'hospital'],
      often: 3,
      texts: [
        [
          'Hand caught in a door',
          'A member of staff caught two fingers in the door to the {place}. Cooled and bandaged.',
        ],
        ['Customer fainted', 'He came round after a minute. The ambulance crew took him along to be sure.'],
      ],
      priorities: [2, 3, 3],
    },
    {
      type: 'spillage',
      outcomes: ['madeSafe'],
      often: 4,
      texts: [['Spilt drink', 'A sign was put up and the cleaners came after five minutes.']],
      priorities: [1],
    },
    {
      type: 'fireAlarm',
      outcomes: ['falseAlarm', 'falseAlarm', 'madeSafe'],
      often: 2,
      texts: [
        [
          'Alarm near the {place}',
          'A detector went off because of dust from building works. Nobody had to leave.',
        ],
        [
          'Smoke from a fryer',
          'The kitchen put it out with a blanket. Everybody was out after four minutes.',
        ],
      ],
      priorities: [2, 3],
    },
  ],
  parking: [
    {
      type: 'vehicle',
      outcomes: ['movedOn', 'movedOn', 'clamped', 'policeInformed'],
      often: 4,
      texts: [
        ['Parked across two bays', 'The driver was called over the speakers and moved the car.'],
        ['Van in front of a fire exit', 'Nobody in it, no telephone number behind the window.'],
      ],
      severities: [1, 1, 2],
    },
    {
      type: 'lostProperty',
      outcomes: ['returned'],
      often: 3,
      texts: [
        [
          'Purse found',
          'Found near the {place} with cards and a little cash. The owner showed her driving licence.',
        ],
        ['Lost toy rabbit', 'Found behind a bench and sent to its owner, aged four.'],
      ],
      severities: [1],
    },
  ],
  checks: [
    {
      type: 'openingCheck',
      outcomes: ['completed'],
      often: 4,
      texts: [['Opening check', 'All doors open, lifts run, floors dry.']],
    },
    {
      type: 'fireDoorCheck',
      outcomes: ['completed'],
      often: 4,
      texts: [['Fire door near the {place}', '']],
      answers: {
        5001: ['Pass', 'Pass', 'Pass', 'Fail'],
        5002: [
          'The closer has lost its oil',
          'The seal is torn at the bottom',
          'It was wedged open with a chair',
        ],
      },
    },
    {
      type: 'patrol',
      outcomes: ['completed'],
      often: 3,
      texts: [['Patrol', 'Nothing to report.']],
      walked: true,
    },
  ],
  estate: [
    {
      type: 'disturbance',
      outcomes: ['dealtWith'],
      often: 1,
      texts: [
        ['Loud music after eleven', 'The guests were asked to close the windows and did.'],
        ['Dog without a lead', 'The owner has read the house rules again.'],
      ],
      priorities: [1, 2],
      severities: [1, 2],
    },
  ],
})
