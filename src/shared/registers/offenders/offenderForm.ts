/*
 * Carries an offender between the server's record and the form. Loading turns the stored detail
 * into form fields, with choices as keys and missing values as empty texts, zeros or empty lists.
 * Saving turns the fields back through sentOffender, for a new record as well as for a change.
 * Before that, check stops statements that sentOffender would silently drop.
 */
import { isOn, listOf, same } from '@/core/compare'
import { readMoment } from '@/core/dates'
import type { Id } from '@/core/ids'
import { withUnchanged } from '@/shared/forms/entries/difference'
import type { Problems } from '@/shared/forms/form'
import { filledWith, nameInRecord } from '@/shared/forms/recordForm/fields'
import { loadPersonChoices, personChoices } from '@/shared/forms/recordForm/personFields'
import type { RecordKind, Stored } from '@/shared/forms/recordForm/recordForm'
import { editedText } from '@/shared/forms/recordForm/texts'
import { pictureKinds } from '@/shared/media/recordPictures/kinds'
import { choices, flags, marks, measures, texts, type lists } from './fields'
import type { Mark, OffenderDetail, OffenderRecord } from './offender'
import { insertOffender, loadOffender, updateOffender } from './requests'
import { offenderSections } from './sections'

/** What the form holds of an offender, by the names under which the server takes it. */
export type OffenderFields = Record<(typeof texts)[number], string> &
  Record<(typeof choices)[number], Id> &
  Record<(typeof flags | typeof measures)[number], number> &
  Required<Pick<OffenderDetail, keyof typeof lists>> & {
    /** One at most. */
    venues_usr: Id[]
    /** The offender from whose page this one is added; the server links the two. */
    linkedOffenderId?: Id
  }

const names = ['firstname_usr', 'middlename_usr', 'lastname_usr'] as const

/**
 * Builds new lists on each call, so that two blank forms never share rows.
 */
export const blankOffender = (): OffenderFields => ({
  ...filledWith([...texts, ...choices], () => ''),
  ...filledWith([...flags, ...measures], () => 0),
  tattoo: [],
  piercing: [],
  scar: [],
  form_identity: [],
  offender_statement: [],
  venues_usr: [],
})

/** The key of a choice that a record has as a key or in words. */
function keyOf(list: Parameters<typeof personChoices>[0], ...told: unknown[]): Id {
  const options = personChoices(list)
  // The order of the told values decides, not that of the options: if the first matches an option
  // by key or label, it wins over a later one. With nothing for the key but "Male" as the second
  // value, the option labelled "Male" gives its id.
  const known = told.flatMap((value) =>
    options.filter(({ id, label }) => same(id, value) || same(label, value)),
  )
  // A value that no option matches is kept as its text, the first that isn't empty, so opening a
  // record doesn't wipe a choice that the list lacks.
  return known[0]?.id ?? editedText(told.find((value) => editedText(value)))
}

/** A stored offender as the form edits it. Nothing that it doesn't show gets lost: the server keeps what isn't sent. */
function offenderFields(detail: OffenderDetail): OffenderFields {
  // A detail without a record gives an empty object, and from it a form with empty fields.
  const [offender = {} as OffenderRecord] = detail.offender_detail
  const text = (field: string) => editedText(offender[field])
  // Missing or unreadable numbers become 0, which stands for "nobody knows" in the measures.
  const number = (field: string) => Number(offender[field]) || 0
  const birth = readMoment(text('dob_usr'))
  // Order matters here, as later entries replace earlier ones. The texts and choices are first
  // filled in bulk, then the names lose the word "Unknown", and sex, ethnicity, build and date of
  // birth get their own reading. Moved above the bulk fills, these would be overwritten by the raw
  // values.
  return {
    ...filledWith(texts, (field) => text(nameInRecord(field))),
    ...filledWith(choices, (field) => (text(field) === '0' ? '' : text(field))),
    ...filledWith(names, (field) => (text(field) === 'Unknown' ? '' : text(field))),
    ...filledWith(flags, (field) => Number(isOn(offender[field]))),
    ...filledWith(measures, number),
    sex_usr: keyOf('gender', offender.sex_usr, offender.gender_title),
    ethnicity_usr: keyOf('ethnicity', offender.ethnicity_usr, offender.ethnicity),
    weight_usr: keyOf('build', offender.build_type_usr, offender.weight_usr),
    dob_usr: birth?.format('YYYY-MM-DD') ?? '',
    ...filledWith(marks, (list) => marksOf(detail[list])),
    form_identity: listOf(detail.form_identity),
    offender_statement: listOf(detail.offender_statement),
    // The record of an offender names its venue so.
    venues_usr: Number(offender.id) ? [offender.id as Id] : [],
  }
}

const marksOf = (list: Mark[] | undefined): Mark[] =>
  listOf(list).map(({ value, desc }) => ({ value: editedText(value), desc: editedText(desc) }))

/** What the server takes of it. */
export function sentOffender({ dob_usr, ...offender }: OffenderFields) {
  // A list counts only while its flag is on. With scar_usr at 0 and one row left in scar, the
  // server gets scar as an empty list and empty texts for scar_usr_pos and scar_usr_desc. These
  // come after the spread fields, so they replace rows that the form no longer shows.
  const none = marks.filter((list) => !isOn(offender[`${list}_usr`]))
  return {
    ...offender,
    dob_usr: String(dob_usr ?? '').replaceAll('-', '/'),
    // Some servers read these two under other names.
    ethnicity: offender.ethnicity_usr,
    height_type_usrs: offender.height_type_usr,
    ...Object.fromEntries(
      none.flatMap((list) => [
        [list, []],
        [`${list}_usr_pos`, ''],
        ...(list === 'piercing' ? [] : [[`${list}_usr_desc`, '']]),
      ]),
    ),
    form_identity: offender.form_identity.map((paper) => ({ ...paper, offender_statement_usr: '0' })),
    offender_statement: offender.offender_statement.filter((row) => row.offender_statement_usr),
  }
}

/** A comment without its statement would not be sent. */
const check = ({ offender_statement }: OffenderFields): Problems =>
  offender_statement.some((row) => !row.offender_statement_usr && row.offender_statement_usr_comment?.trim())
    ? { offender_statement: 'Please choose what each comment belongs to.' }
    : {}

export const offenderForm: RecordKind<OffenderFields> = {
  role: 'offender',
  name: 'offender',
  titles: { add: 'Add New Offender', edit: 'Edit Offender' },
  saved: { added: 'Offender added successfully.', changed: 'Offender details updated successfully.' },
  pictures: pictureKinds.offender,
  prepare: loadPersonChoices,
  sections(entered, isNew) {
    // The first section is taken apart from the rest to give it the hint, and to put the pictures
    // right after it.
    const [name, ...others] = offenderSections(entered)
    const hint = isNew ? 'A name or anything about their look is enough' : undefined
    return [{ ...name, hint }, 'pictures', ...others]
  },
  check,
  blank: blankOffender,
  async load(id, signal): Promise<Stored<OffenderFields>> {
    // Both must be there before the fields are made: keyOf looks up words in the loaded choices.
    // They are asked for at the same time, as neither needs the other.
    const [detail] = await Promise.all([loadOffender(id, signal), loadPersonChoices()])
    return { fields: offenderFields(detail), images: detail.linked_images }
  },
  // What comes in sent is spread last, so an image_users in it replaces the default picture.
  insert: (entered, sent) =>
    insertOffender({ ...sentOffender(entered), image_users: ['images/profile_img.png'], ...sent }),
  // Both states pass through sentOffender, so they are compared in the shape that the server
  // takes, with dates and emptied lists written alike.
  update: (id, entered, sent, before) =>
    updateOffender(id, {
      ...withUnchanged(sentOffender(entered), sentOffender(before)),
      ...sent,
    }),
}
