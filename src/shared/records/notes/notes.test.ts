/*
 * Checks notes from the form down to the rows of a test service: what is sent, what is kept on the
 * device and what the writer is told. A RecordNotes belongs to one record and holds the open
 * NoteForm in writing; a save that succeeds in full empties it, while a failure leaves the form
 * there with its reason. The note goes out before its files, so many tests make something fail
 * between the two. Once a form has been left, its outcome is told by notices instead. The helpers
 * below open a form of a given kind and count what has reached the database.
 */
import { keys as storedNames } from 'idb-keyval'
import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { keys } from '@/core/keys'
import { modules } from '@/core/modules'
import type { NewPlace } from '@/elements/map/comments'
import { mediaItem } from '@/shared/media/items'
import { questions } from '@/ui/dialogs'
import { notices } from '@/ui/notices'
import { cutOff, reconnect, service, signIn } from '../../../../tests/support/service'
import { subjectOf, valueIn } from './note'
import { NoteForm } from './noteForm'
import { RecordNotes, type NoteOptions } from './recordNotes'

beforeEach(() => signIn())

/**
 * The content of a file is its own name, which lets a test fetch a stored file and tell from its
 * text that it is the right one.
 */
const photo = (name: string) => mediaItem(new File([name], name, { type: 'image/png' }))

function notesOf(module: keyof typeof modules, sql: string, options?: NoteOptions) {
  const { id } = service.store.one<{ id: number }>(sql)!
  return new RecordNotes({ module: modules[module], record: id }, options)
}
const venueNotes = (options?: NoteOptions) =>
  notesOf('venuesManager', 'SELECT min(id) AS id FROM venues', options)

async function write(notes: RecordNotes, kind: string) {
  await notes.add()
  const form = notes.writing!
  form.choose(form.methods.find(({ name }) => name === kind))
  return form
}

/**
 * The join gives one row per file, or one row with a null file for a note without any. A note with
 * two files makes two rows, which DISTINCT counts as one note and count(comms_files.id) as two
 * files. Nulls aren't counted, so a note alone gives 1 and 0.
 */
const noteAndFiles = (text: string) =>
  service.store.one(
    `SELECT count(DISTINCT comms_notes.id) AS notes, count(comms_files.id) AS files FROM comms_notes
     LEFT JOIN comms_files ON comms_notes.id = note_id WHERE text = ?`,
    [text],
  )

test('a note carries what its kind asks for, and the service knows who wrote it', async () => {
  const onSaved = vi.fn()
  const notes = venueNotes({ onSaved })
  // With listed set, the list follows a save by itself, which the poll below waits for. Other
  // tests refresh theirs by hand.
  notes.listed = true
  await notes.list.refresh()
  const before = notes.list.value!.length

  const form = await write(notes, 'Signed visit')
  Object.assign(form.content, {
    text: 'Lift 2 works again.',
    tagged: [3, 2],
    duration: '1h 5m',
    signature: 'data:image/png;base64,AAAA',
  })
  form.files = [await photo('lift.png'), await photo('plate.png')]
  // The page now claims another user id, yet the note has to carry the name of whoever signed in,
  // so the service must not take the writer from this key.
  keys.set('userId', 2)
  await notes.save()

  expect(notes.writing).toBeUndefined()
  expect(notes.message).toBe('Your note has been added.')
  expect(onSaved).toHaveBeenCalledOnce()
  await expect.poll(() => notes.list.value).toHaveLength(before + 1)
  const note = notes.list.value![0]
  expect(note).toMatchObject({
    note_title: 'Signed visit',
    firstname: 'Dana',
    message: 'Lift 2 works again.',
  })
  expect(note.files!.map(({ file_name }) => file_name).sort()).toEqual(['lift.png', 'plate.png'])
  const { fileLocation, file_name } = note.files![0]
  expect(await (await fetch(fileLocation)).text()).toBe(file_name)
  expect((await fetch(fileLocation.split('?')[0])).status).toBe(404)

  notes.read(note)
  await notes.reading!.detail.refresh()
  const detail = notes.reading!.detail.value
  expect(valueIn(detail, 'duration')).toBe('1:05')
  expect(valueIn(detail, 'with')).toEqual([
    { id_usr: 3, name: 'Lena Marsh' },
    { id_usr: 2, name: 'Ravi Imlay' },
  ])
})

test.each<[string, () => void]>([
  ['The shutter is bent.', () => service.refuseNext('UploadCommsFiles', 503)],
  ['The shutter is open.', () => service.loseNextAnswer('UploadCommsFiles')],
])(
  'a note whose page closes while its files are sent is there once, and so are they: %s',
  async (text, fail) => {
    const form = await write(venueNotes(), 'Comment')
    form.content.text = text
    form.files = [await photo('shutter.png')]
    fail()
    const saving = form.save()
    // saved is set once the note itself is there, without waiting for its files, so leaving at
    // this moment falls between the two.
    await expect.poll(() => form.saved).toBeDefined()
    form.leave()
    await saving

    const notes = venueNotes()
    await notes.add()
    expect([notes.writing!.content.text, notes.writing!.begun]).toEqual(['', false])
    await expect.poll(() => noteAndFiles(text)).toEqual({ notes: 1, files: 1 })
  },
)

test('what was written moves along into another kind of note', async () => {
  const form = await write(venueNotes(), 'Comment')
  form.content.text = 'They asked for the key.'
  for (const name of ['Police contact', 'Phone call'])
    form.choose(form.methods.find((method) => method.name === name))
  expect([form.method?.name, form.content.text]).toEqual(['Phone call', 'They asked for the key.'])
})

test('what one kind of note asks for comes back with it, and stays where another asks for it too', async () => {
  const entered = {
    text: 'Two lifts.',
    tagged: [3],
    duration: '1h 5m',
    signature: 'data:image/png;base64,AA',
  }
  const form = await write(venueNotes(), 'Signed visit')
  const choose = (one: typeof form, kind: string) => {
    one.choose(one.methods.find(({ name }) => name === kind))
    return one.content
  }
  Object.assign(form.content, entered)
  // Phone call has a duration but no signature, and Comment has neither. What a kind doesn't ask
  // for is emptied in content but set aside for the way back.
  expect(choose(form, 'Phone call')).toMatchObject({ ...entered, signature: '' })
  choose(form, 'Police contact').form!.fields[0].answer = '42'
  expect(choose(form, 'Comment')).toMatchObject({ ...entered, duration: '', signature: '', form: undefined })
  await expect.poll(() => form.begun).toBe(true)
  form.leave()

  const again = venueNotes()
  await again.add()
  const writing = again.writing!
  // This is a new form in a new RecordNotes, so what was set aside has outlived the first one,
  // including the answer '42' of a kind that was no longer chosen when that form was left.
  expect(choose(writing, 'Signed visit')).toMatchObject(entered)
  expect(choose(writing, 'Police contact').form!.fields[0].answer).toBe('42')
  await writing.discard()
  expect([choose(writing, 'Signed visit').duration, writing.begun]).toEqual(['', false])
})

test('what somebody half wrote for an endorsement comes back for that one alone, and once from builds until 2.0', async () => {
  const subject = subjectOf('incidentReport', 600)
  // Opens a form, enters a text and a photo where a text is given, leaves, and returns what the
  // form held. Without a text it just looks at what comes back.
  const half = async (endorsement?: number, text?: string) => {
    const form = new NoteForm(subject, { method: 1, endorsement })
    await form.show()
    if (text) Object.assign(form, { content: { ...form.content, text }, files: [await photo(`${text}.png`)] })
    form.leave()
    return [form.content.text, ...form.files.map(({ title }) => title)]
  }
  // Until 2.0 no endorsement was named.
  await half(undefined, 'earlier')
  // The draft without an endorsement goes to the first one that asks, here 2. After that 3 finds
  // nothing and 2 finds it again. At the end a form with none named finds nothing either, since
  // the draft was moved and not copied.
  expect([await half(2), await half(3), await half(2)]).toEqual([
    ['earlier', 'earlier.png'],
    [''],
    ['earlier', 'earlier.png'],
  ])
  await half(3, 'later')
  expect([await half(2), await half(3), await half()]).toEqual([
    ['earlier', 'earlier.png'],
    ['later', 'later.png'],
    [''],
  ])
})

test('a note that builds until 2.0 sent for an endorsement stays one note while that is missing', async () => {
  const write = async (endorsement?: number) => {
    // What follows on the note fails as long as no endorsement is given. That leaves a note which
    // is stored and a save which returns undefined.
    const then = { missing: 'It is not sent back yet.', send: async () => endorsement !== undefined }
    const form = new NoteForm(subjectOf('incidentReport', 600), { method: 1, endorsement, then })
    await form.show()
    form.content.text ||= 'The photo is of another door.'
    return form
  }
  const earlier = await write()
  expect(await earlier.save()).toBeUndefined()
  earlier.leave()
  const form = await write(4)
  // The form for endorsement 4 takes over the earlier note as one that has arrived, so its save
  // has just the missing step to do. Sending the note anew would make the count 2.
  await expect.poll(() => form.arrived).toBe('It is not sent back yet.')
  expect(await form.save()).toBeTruthy()
  expect(noteAndFiles('The photo is of another door.')).toEqual({ notes: 1, files: 0 })
  form.leave()
})

test('what is set aside survives a closed page, also where nothing else was written', async () => {
  const notes = () => notesOf('venuesManager', 'SELECT max(id) AS id FROM venues WHERE org_id = 655')
  const form = await write(notes(), 'Signed visit')
  form.content.signature = 'data:image/png;base64,AA'
  // Storing happens some time after the change, so the test waits for a key that contains
  // form.about before it switches kinds.
  await expect.poll(async () => String(await storedNames())).toContain(form.about)
  form.choose(form.methods.find(({ name }) => name === 'Police contact'))
  // Nothing is left in the visible content, hence begun is false, though the signature is still
  // kept for its kind. Leaving must not take this for an empty form and drop it.
  expect(form.begun).toBe(false)
  form.leave()
  const again = await write(notes(), 'Signed visit')
  expect(again.content.signature).toBe('data:image/png;base64,AA')
  await again.discard()
})

test('a note that is changed shows what it says, and becomes what its new kind asks for', async () => {
  const entered = { text: 'Call the glazier.', tagged: [3], deadline: '2027-03-01', reminder: '2027-02-26' }
  const notes = venueNotes({ editable: true })
  const form = await write(notes, 'Follow-up')
  Object.assign(form.content, entered)
  const note = (await form.save())!
  await notes.edit(note)
  const change = notes.writing!
  expect(change.content).toMatchObject(entered)
  // Going back to Follow-up brings its dates along again, but the last kind counts when saving: as
  // a Comment the row has both dates emptied, while text and tagged stay.
  for (const kind of ['Comment', 'Follow-up', 'Comment']) {
    change.choose(change.methods.find(({ name }) => name === kind))
    if (kind === 'Follow-up') expect(change.content).toMatchObject(entered)
  }
  await change.save()
  const sql = 'SELECT text, tagged, deadline, reminder FROM comms_notes WHERE id = ?'
  const left = { text: entered.text, tagged: '[3]', deadline: '', reminder: '' }
  expect(service.store.one(sql, [note.note_id])).toEqual(left)
})

test('files that fail are named and sent again to the same note', async () => {
  const notes = venueNotes()
  const form = await write(notes, 'Comment')
  form.content.text = 'Two pictures of the gate.'
  form.files = [await photo('gate.png'), await photo('lock.png')]
  // One of the two uploads is refused. Either may be the one that meets the refusal, so the
  // expected message allows both names.
  service.refuseNext('UploadCommsFiles', 503)
  const saving = notes.save()
  await notes.close()
  expect(notes.writing).toBe(form)
  await saving
  expect(form.failure).toMatch(/^The note is saved, but without (gate|lock)\.png\. Please try again\.$/)
  expect(form.files).toHaveLength(1)

  // close() waits for the answer to its question, so it is awaited only after that is given;
  // awaiting it here would never end. With false the form stays.
  const closing = notes.close()
  expect(questions[0].text).toBe('Some files have not been sent.')
  questions[0].answer(false)
  await closing
  await notes.save()
  expect(notes.writing).toBeUndefined()
  expect(notices.at(-1)?.text).toBe('Your note has been added.')
  expect(noteAndFiles('Two pictures of the gate.')).toEqual({ notes: 1, files: 2 })
})

test('a note and its files whose answers got lost are there once', async () => {
  const notes = venueNotes()
  const form = await write(notes, 'Comment')
  form.content.text = 'The back door is open.'
  form.files = [await photo('door.png')]
  service.loseNextAnswer('insertComms')
  await notes.save()
  // The service has the note, but the page can't know, so saved is undefined. The next save has to
  // reach that same note with the new text, which shows in 0 notes with 'is' and 1 with 'was'. The
  // file is sent twice for the same reason and is still stored once.
  expect([form.offline, form.saved]).toEqual([expect.stringContaining('No connection'), undefined])
  form.content.text = 'The back door was open.'
  service.loseNextAnswer('UploadCommsFiles')
  await notes.save()
  expect(form.files).toHaveLength(1)
  await notes.save()
  expect(notes.writing).toBeUndefined()
  expect(['is', 'was'].map((word) => noteAndFiles(`The back door ${word} open.`))).toEqual([
    { notes: 0, files: 0 },
    { notes: 1, files: 1 },
  ])
})

test('a photo that is taken out after its answer got lost leaves the note, and those of colleagues stay', async () => {
  const notes = venueNotes()
  const form = await write(notes, 'Comment')
  form.content.text = 'Three pictures of the ramp.'
  form.files = [await photo('ramp.png'), await photo('edge.png')]
  const uploads = form.files.map(({ id }) => `${form.key} ${id}`)
  service.loseNextAnswer('UploadCommsFiles')
  await notes.save()
  // The photo whose answer arrived has left form.files, so the one remaining is the one that got
  // lost, whichever that was.
  const [lost] = form.files
  const files = () =>
    service.store
      .all<{ name: string }>('SELECT name FROM comms_files WHERE note_id = ?', [form.saved!.note_id])
      .map(({ name }) => name)
  service.store.insert('comms_files', {
    note_id: form.saved!.note_id,
    ...{ name: 'theirs.png', media_type: 'image/png', content: 'theirs' },
  })
  expect(files()).toHaveLength(3)
  form.files = []
  await notes.save()
  expect(notes.writing).toBeUndefined()
  const left = ['edge.png', 'ramp.png', 'theirs.png'].filter((name) => name !== lost.title)
  expect(files().sort()).toEqual(left)

  const other = await write(notes, 'Comment')
  other.content.text = 'This takes nothing out of another note.'
  // unheard holds the uploads that a form got no answer for, which a save may take out of its
  // note. Here they are those of the first note, and saving the second must leave that note's
  // files alone.
  Object.assign(other, { unheard: uploads })
  await notes.save()
  expect(files().sort()).toEqual(left)
})

test.each([
  ['leaves the note', () => {}, 'Your note has been added.'],
  [
    'may be there, which its writer hears where no answer comes',
    () => service.loseNextAnswer('insertComms'),
    'gate.png may have arrived all the same.',
  ],
])('a photo that is discarded after its answer got lost %s', async (_what, happens, told) => {
  const notes = venueNotes()
  const form = await write(notes, 'Comment')
  form.content.text = `Discarded: ${told}`
  form.files = [await photo('gate.png')]
  service.loseNextAnswer('UploadCommsFiles')
  await notes.save()
  expect(noteAndFiles(form.content.text)).toEqual({ notes: 1, files: 1 })
  // This has to come after the first save, or the lost answer would be that of the note itself.
  // Taking the photo out goes through insertComms as well: in the second case the service does it
  // but isn't heard, so the writer is told of a doubt although the count is 0.
  happens()
  const closing = notes.close()
  questions[0].answer(true)
  await closing
  expect(notes.writing).toBeUndefined()
  expect(noteAndFiles(`Discarded: ${told}`)).toEqual({ notes: 1, files: 0 })
  expect(notices.map(({ text }) => text)).toContain(told)
})

test('whoever has left a page hears that their note is there, though not what follows on it', async () => {
  const notes = venueNotes()
  // The form is left in the middle of its save, when the note is stored and what follows on it is
  // not. The outcome can then be told by a notice alone.
  const send = async () => {
    notes.writing!.leave()
    return false
  }
  await notes.add({ then: { missing: 'The venue is still closed.', send } })
  const form = notes.writing!
  form.content.text = 'The venue may open.'
  await notes.save()
  expect(notices.at(-1)?.text).toMatch(/^Your note is saved, but what follows on it may be missing/)
  expect(noteAndFiles(form.content.text)).toEqual({ notes: 1, files: 0 })
  await form.discard()
})

test('whoever closes a note hears that nobody knows what became of what follows on it', async () => {
  const notes = venueNotes()
  const send = async () => {
    // With the connection cut, a false from send means that no answer came, not that the follow-up
    // is surely missing. The question on closing has to say so instead of using the text in
    // missing.
    cutOff()
    return false
  }
  await notes.add({ then: { missing: 'The venue is still closed.', send } })
  notes.writing!.content.text = 'The venue may close.'
  await notes.save()
  await reconnect()
  const closing = notes.close()
  expect(questions.map(({ text }) => text)).toEqual([
    expect.stringMatching(/^Your note is there\. .* no answer/),
  ])
  questions[0].answer(true)
  await closing
})

test('a file that is refused for good says why, and is not sent again', async () => {
  const saveRefused = async (notes: RecordNotes) => {
    const form = await write(notes, 'Comment')
    form.content.text = 'With a long video.'
    form.files = [await photo('gate.png')]
    service.refuseNext('UploadCommsFiles', 413, { error: 'The file is too large.' })
    // An async function that returned the bare promise would resolve only once the save had ended.
    // Inside an object it stays pending, so the caller can leave the form before that.
    return { form, saving: notes.save() }
  }
  const why = 'The note is saved.\ngate.png was not accepted: The file is too large.'
  const notes = venueNotes()
  const { form, saving } = await saveRefused(notes)
  await saving
  expect([form.failure, form.files]).toEqual([why, []])
  // After a 413 the file is out of form.files, unlike after a 503. Saving once more has nothing
  // left to send and closes the form.
  await notes.save()
  expect([notes.writing, noteAndFiles('With a long video.')]).toEqual([undefined, { notes: 1, files: 0 }])

  const left = await saveRefused(venueNotes())
  left.form.leave()
  await left.saving
  expect(notices.at(-1)?.text).toBe(why)
})

test('what the service refuses stays in the form, and so does what could not be sent', async () => {
  const notes = venueNotes()
  const form = await write(notes, 'Phone call')
  form.content.duration = 'soon'
  await notes.save()
  // The keys are the service's names for the fields. The text is missing as well, but that is
  // reported only once the duration is accepted.
  expect(form.wrong).toEqual({ time_jnt: 'Please enter valid duration' })

  form.content.duration = ''
  // Whoever wants to write another meanwhile doesn't lose this one.
  await Promise.all([notes.save(), notes.add()])
  expect(notes.writing).toBe(form)
  expect(form.wrong).toEqual({ note_jnt: 'Please write a message.' })
  form.content.text = 'They call back.'
  expect([form.wrong, form.failure]).toEqual([{}, ''])
  cutOff()
  await notes.save()
  await reconnect()
  expect(form.offline).toContain('No connection')

  const closing = notes.close()
  questions[0].answer(false)
  await closing
  expect(notes.writing).toBe(form)
  await notes.save()
  expect(notes.writing).toBeUndefined()
})

test('whoever has left a page hears which note did not go out, until something works', async () => {
  const notes = venueNotes({ record: () => 'IR-20471' })
  const form = await write(notes, 'Comment')
  form.content.text = 'The shutter is stuck.'
  cutOff()
  const saving = notes.save()
  form.leave()
  await saving
  expect(notices.at(-1)?.text).toMatch(/^Your note on IR-20471 has not been sent/)

  const other = venueNotes()
  // The connection is still cut, so opening a note fails and says why. The next add() that works
  // takes that notice away.
  await other.add()
  expect(notices.at(-1)?.text).toMatch('No connection')
  await reconnect()
  await other.add()
  expect(notices.some(({ text }) => text.includes('No connection'))).toBe(false)
})

test('a changed note keeps its answers and files and gets only the new ones', async () => {
  const notes = venueNotes({ editable: true })
  const form = await write(notes, 'Police contact')
  const answers = Object.fromEntries(form.content.form!.fields.map((field) => [field.label, field]))
  answers['Log number'].answer = '214 of today'
  answers['Handed over'].answer = answers['Handed over'].options!.slice(1)
  await notes.save()
  await notes.list.refresh()
  const police = notes.list.value!.find(({ note_title }) => note_title === 'Police contact')!

  await notes.edit(police)
  expect(notes.writing!.content.form!.fields.map(({ answer }) => answer)).toEqual([
    '214 of today',
    undefined,
    answers['Handed over'].answer,
    undefined,
    undefined,
  ])
  await notes.save()
  expect(notices.at(-1)?.text).toBe('Your note has been changed.')

  const comment = await write(notes, 'Comment')
  comment.content.text = 'First'
  comment.files = [await photo('first.png')]
  await notes.save()
  await notes.list.refresh()
  await notes.edit(notes.list.value!.find(({ message }) => message === 'First')!)
  expect(notes.writing!.stored.map(({ title }) => title)).toEqual(['first.png'])
  notes.writing!.files = [await photo('second.png')]
  await notes.save()
  await notes.list.refresh()
  const saved = notes.list.value!.find(({ message }) => message === 'First')!
  expect(saved.files!.map(({ file_name }) => file_name)).toEqual(['first.png', 'second.png'])
})

test('each question of a changed note has its own answer, whatever it is called', async () => {
  const notes = venueNotes({ editable: true })
  // Answers the next CommsConfig request with a single kind of note whose labels clash: Name comes
  // twice, and Message could be taken for the note's own text. It serves one request, so it is
  // called again before the edit.
  const offer = () => {
    const fields = ['Name', 'Name', 'Type', 'Message'].map((label, place) => ({
      ...{ label, field_id: place + 1, field_type: 'input' },
    }))
    const police = { id_comms: 5, name: 'Police contact', online_form: { title: 'Police', fields } }
    service.refuseNext('CommsConfig', 200, { data: { comm_row_title: 'Note', comms: [police] } })
  }
  const answers = () => notes.writing!.content.form!.fields.map(({ answer }) => answer)
  offer()
  const { content } = await write(notes, 'Police contact')
  content.form!.fields[1].answer = 'Osei'
  content.form!.fields[3].answer = 'Call back'
  await notes.save()
  await notes.list.refresh()
  offer()
  await notes.edit(notes.list.value![0])
  // Answers are matched by question and not by label: 'Osei' stays with the second Name, and 'Call
  // back' doesn't turn into the note's text, which is still ''.
  expect([answers(), notes.writing!.content.text]).toEqual([[undefined, 'Osei', undefined, 'Call back'], ''])
})

test('whoever changes a note leaves what others changed meanwhile, and the note says who it was', async () => {
  const own = venueNotes({ editable: true })
  const form = await write(own, 'Comment')
  Object.assign(form.content, { text: 'The gate is open.', tagged: [3] })
  form.files = [await photo('gate.png')]
  await own.save()
  const note = async () => {
    await own.list.refresh()
    return own.list.value![0]
  }
  await own.edit(await note())
  const opened = own.writing!
  expect((await note()).changed_by).toBeUndefined()

  await signIn('ravi.imlay@example.org')
  const others = venueNotes({ editable: true })
  await others.edit(await note())
  others.writing!.files = [await photo('key.png')]
  await others.save()
  expect(await note()).toMatchObject({ firstname: 'Dana', changed_by: 'Ravi Imlay' })
  await others.edit(await note())
  others.writing!.content.text = 'The gate is shut.'
  keys.set('userId', 1)
  await others.save()

  await signIn()
  opened.choose(opened.methods.find(({ name }) => name === 'Phone call'))
  opened.content.tagged = [3, 6]
  opened.files = [await photo('lock.png')]
  // This form was opened before the colleague's changes and has itself changed just the kind, the
  // tagged people and the files. Sending its old text along would undo 'The gate is shut.', and
  // key.png has to stay too.
  await own.save()
  expect(await note()).toMatchObject({
    note_title: 'Phone call',
    message: 'The gate is shut.',
    changed_by: 'Dana Whitlow',
    files: [{ file_name: 'gate.png' }, { file_name: 'key.png' }, { file_name: 'lock.png' }],
  })
  own.read(await note())
  await own.reading!.detail.refresh()
  expect(valueIn(own.reading!.detail.value, 'with')).toHaveLength(2)
})

test('a place drawn on the map comes back with the note', async () => {
  const notes = notesOf(
    'incidentReport',
    'SELECT max(id) AS id FROM incidents WHERE status = 1 AND org_id = 655',
  )
  const center = { lat: 51.5, lng: -0.1 }
  const drawInfo = { ...center, radius: 40, center }
  await notes.add({ place: { overlayType: 'circle', latitude: 0, longitude: 0, drawInfo }, method: '217' })
  expect(notes.writing!.method!.name).toBe('Floor checked')
  notes.writing!.content.text = 'Level 2'
  // Vue runs watchers in a later tick, so this lets the text just entered be noticed before the
  // form is left.
  await nextTick()
  notes.writing!.leave()
  // add() keeps a form that is still in writing, so this one is taken away by hand to get a new
  // one.
  notes.writing = undefined
  // What was begun belongs to the place that it was begun for.
  await notes.add({ place: { overlayType: 'marker', latitude: 51, longitude: 0 } as NewPlace, method: '217' })
  expect([notes.writing!.content.text, notes.writing!.drawn]).toMatchObject(['Level 2', { drawInfo }])
  await notes.save()
  await notes.list.refresh()
  expect(notes.list.value![0]).toMatchObject({ overlayType: 'circle', circleInfo: drawInfo })
})

test('rights to notes are checked here and by the service', async () => {
  await signIn('lena.marsh@example.org')
  const notes = venueNotes({ editable: true })
  expect([notes.mayRead, notes.mayAdd, notes.mayEdit]).toEqual([true, false, false])
  await notes.add()
  expect(notes.writing).toBeUndefined()

  await signIn('tom.brandt@example.org')
  // The same RecordNotes is asked after another sign-in, so its rights must not be fixed when it
  // is made.
  expect(notes.mayRead).toBe(false)
  // The list is asked for although mayRead is false, and the refusal ends up in failure instead of
  // being thrown.
  await notes.list.refresh()
  expect(notes.list.failure).toBe('You are not allowed to do this.')
})
