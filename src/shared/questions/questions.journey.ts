/*
 * Walks through the questions page in one browser session, the way somebody with a finger, a
 * keyboard and finally a pen would. Questions are found by the title of their group and answers by
 * their visible text. The sections run in order on the same page, and within a section each step
 * builds on the state that the one before it left.
 */
import { expect } from 'vitest'
import { journey } from '../../../tests/support/journey'
import { drag, drawByPen } from '../../../tests/support/touch'

/**
 * Runs inside the page through `evaluateAll`, so it must not refer to anything outside itself.
 */
const valuesOf = (fields: Element[]) => fields.map((field) => (field as HTMLSelectElement).value)

journey('Somebody answers questions by touch', async ({ page }) => {
  await page.goto('dev.html#/Questions')
  const question = (title: string) => page.getByRole('group', { name: title }).first()
  const tap = (title: string, answer: string) =>
    question(title).getByText(answer, { exact: true }).first().tap()

  await tap('Were the goods recovered?', 'Yes')
  await tap('In which state?', 'Damaged')
  await question('Photos of the damage').waitFor()
  // Changing the first answer must take away the whole branch below it, including the photos that
  // only "Damaged" brought, and bring the question for "No" instead.
  await tap('Were the goods recovered?', 'No')
  await question('Photos of the damage').waitFor({ state: 'detached' })
  await question('What do you know about where they went?').waitFor()

  const goods = question('What kind of goods?').getByRole('combobox')
  await goods.tap()
  await page.getByRole('option', { name: 'Toys' }).tap()
  await question('What kind of goods?').getByRole('button', { name: 'Clear the choice' }).tap()
  // The clear button goes away with the choice, so the focus has to return to the field that opens
  // the list.
  expect(await goods.evaluate((opener) => opener === document.activeElement)).toBe(true)

  const telephone = question('Telephone').getByRole('textbox')
  await telephone.tap()
  // The dash is dropped while typing, which leaves 077009: too short, so the message appears. The
  // next five digits make 07700900123, and the message goes without leaving the field.
  await page.keyboard.type('07700-9')
  expect(await telephone.inputValue()).toBe('077009')
  await question('Telephone').getByText('Enter Valid Phone Number.').waitFor()
  await page.keyboard.type('00123')
  await question('Telephone').getByText('Enter Valid Phone Number.').waitFor({ state: 'detached' })

  const time = question('Time on the receipt').getByRole('textbox')
  await time.tap()
  await page.keyboard.type('14:30')
  // Three steps left put the caret between "14" and ":30". Backspace and 5 then turn 14 into 15,
  // which works only if the field leaves the caret in place while somebody edits the middle.
  for (const key of ['ArrowLeft', 'ArrowLeft', 'ArrowLeft', 'Backspace', '5']) await page.keyboard.press(key)
  expect(await time.inputValue()).toBe('15:30')
  // Typing 0 in front of 930 gives 0930. The colon comes only when the field loses the focus.
  await time.fill('930')
  await page.keyboard.press('Home')
  await page.keyboard.type('0')
  await time.blur()
  await expect.poll(() => time.inputValue()).toBe('09:30')

  const repair = question('When will it be repaired?')
  const day = repair.getByRole('textbox')
  await day.fill('14-01-2027')
  // Somebody begins to type another day, and then wants none.
  await day.press('Backspace')
  await repair.getByRole('button', { name: 'Clear the date' }).tap()
  await expect.poll(() => day.inputValue()).toBe('')

  // Another day leaves the time as it was.
  await day.fill('14-01-2027')
  const hours = repair.getByRole('combobox', { name: 'Hours' })
  await hours.selectOption('03')
  // An emptied day withdraws the date, and the clear button with it, but the hour 03 must survive.
  // Minutes picked while there is no day count as well once the next day is filled in.
  await day.fill('')
  await repair.getByRole('button', { name: 'Clear the date' }).waitFor({ state: 'detached' })
  await repair.getByRole('combobox', { name: 'Minutes' }).selectOption('15')
  await day.fill('15-01-2027')
  await repair.getByRole('button', { name: 'Clear the date' }).waitFor()
  expect(await repair.getByRole('combobox').evaluateAll(valuesOf)).toEqual(['03', '15'])

  const others = question('Was anybody else there?')
  const names = others.getByRole('textbox', { name: 'Name' })
  await names.last().fill('Marta Ostrell')
  await others.getByRole('button', { name: 'Delete 1' }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).tap()
  // The remaining copy moves up to number 1, so "Delete 2" disappears. Reading the name below
  // works only with exactly one matching field, which proves that one copy is left.
  await others.getByRole('button', { name: 'Delete 2' }).waitFor({ state: 'detached' })
  expect(await names.inputValue()).toBe('Marta Ostrell')

  const signature = question('Signature of the person searched')
  const unsigned = signature.getByRole('img', { name: 'Not signed yet' })
  const signed = signature.getByRole('img', { name: 'Signed', exact: true })
  type Point = [right: number, down: number]
  // Points count from the top left corner of the box, which is measured at each call because the
  // page may have scrolled. The box is looked up as unsigned, so drawing fails once a signature
  // has been accepted.
  const draw = async (points: Point[], by = drag) => {
    const { x, y } = (await unsigned.boundingBox())!
    await by(page, ...points.map(([right, down]) => ({ x: x + right, y: y + down })))
    return y
  }
  await unsigned.scrollIntoViewIfNeeded()
  // A thumb on the box scrolls past it.
  const before = await draw([
    [100, 200],
    [100, 170],
    [100, 140],
    [100, 110],
  ])
  await expect.poll(async () => (await unsigned.boundingBox())!.y).toBeLessThan(before)
  const corner: Point[] = [
    [60, 60],
    [60, 90],
    [60, 120],
    [90, 120],
    [110, 120],
  ]
  // The tap switches the box from scrolling to drawing; the same kind of movement scrolled the
  // page just before.
  await unsigned.tap()
  await draw(corner)
  await signed.waitFor()

  // "Il" could be the lines of a thumb.
  await signature.getByRole('button', { name: 'Sign again' }).click()
  await unsigned.tap()
  // Two separate upright strokes without a bend. The second can be drawn only because the first
  // left the box unsigned.
  for (const right of [60, 80]) {
    await draw([
      [right, 60],
      [right, 90],
      [right, 120],
    ])
  }
  await signature.getByText("This doesn't count as a signature.").waitFor()
  await signature.getByRole('button', { name: 'Type your name' }).tap()
  const typeName = async () => {
    await signature.getByRole('textbox', { name: 'Your name' }).fill('Il')
    return signed.evaluate((box: HTMLCanvasElement) => box.toDataURL())
  }
  const first = await typeName()
  await signature.getByRole('button', { name: 'Sign again' }).click()
  // The service must see that somebody has signed anew.
  expect(await typeName()).not.toBe(first)

  // A pen needs no tap.
  await signature.getByRole('button', { name: 'Sign again' }).click()
  await signature.getByText('Tap here to sign').waitFor()
  await draw(corner, drawByPen)
  await signed.waitFor()
})
