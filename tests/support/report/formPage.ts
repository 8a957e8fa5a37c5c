import { expect } from 'vitest'
import type { Locator, Page } from 'playwright-core'

const picture = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

/** The form as somebody uses it who looks and taps. */
export class FormPage {
  constructor(readonly page: Page) {}

  question(title: string): Locator {
    const name = { name: title }
    return this.page.getByRole('group', name).or(this.page.getByRole('radiogroup', name)).first()
  }

  private tapped = 0

  /** Faster ones would count as a double tap. */
  async tap(place: Locator, clickCount = 1): Promise<void> {
    await this.page.waitForTimeout(Math.max(0, this.tapped + 500 - Date.now()))
    await place.click({ clickCount })
    this.tapped = Date.now()
  }

  press(name: string): Promise<void> {
    return this.tap(this.page.getByRole('button', { name, exact: true }))
  }

  next = () => this.press('Next')

  /** Waits for a question. Another page may have come between, which a failure names. */
  private async asked(title: string): Promise<Locator> {
    const question = this.question(title)
    await question.waitFor().catch(async () => {
      const part = await this.page.getByRole('region', { name: /, step / }).getAttribute('aria-label')
      throw new Error(`The form doesn't ask "${title}". It is at "${part}".`)
    })
    return question
  }

  async answer(title: string, answer: string): Promise<void> {
    const question = await this.asked(title)
    await question.getByText(answer, { exact: true }).first().click()
  }

  /** From a list that opens. */
  async choose(title: string, answer: string | RegExp): Promise<void> {
    const question = await this.asked(title)
    await question.getByRole('combobox').click()
    await this.page.getByRole('option', { name: answer, exact: true }).click()
  }

  /** Key by key: an answer must not take the cursor out of its field. */
  async write(title: string, text: string): Promise<void> {
    const question = await this.asked(title)
    await question.getByRole('textbox').first().pressSequentially(text)
  }

  /** Goes through everything that comes before the questions. */
  async begin(outcome: string, type: string, title = 'At the north gate'): Promise<void> {
    await this.classify(outcome, type)
    await this.chooseVenue()
    await this.next()
    await this.write('Title', title)
    await this.next()
  }

  /** The first one, or one by its name. */
  async chooseVenue(name?: string): Promise<void> {
    await this.question('Where did it happen?').getByRole('combobox').click()
    await this.page.getByRole('option', { name }).first().click()
  }

  async classify(outcome: string, type: string, category = 'Security'): Promise<void> {
    await this.answer('Category', category)
    await this.next()
    await this.answer('Outcome', outcome)
    await this.next()
    await this.answer('Type', type)
    await this.next()
  }

  async denyOffenders(): Promise<void> {
    await this.answer('Was an offender involved?', 'No')
    await this.write('Why was nobody involved?', 'Found in the morning')
  }

  async sayNoOffenders(): Promise<void> {
    await this.denyOffenders()
    await this.next()
  }

  /** How something was taken, up to the page of those who were involved. */
  async describeTheft(): Promise<void> {
    await this.answer('How were the goods taken?', 'Grabbed and run')
    await this.answer('Was anybody hurt?', 'No')
    await this.next()
  }

  /** Who was involved in a theft besides its offenders, as far as nobody says otherwise. */
  async sayInvolved({ police = 'No', colleagues = 'No', vehicle = 'No' } = {}): Promise<void> {
    await this.answer('Were the police informed?', police)
    if (police === 'Yes') await this.answer('Are the police coming?', 'Yes')
    else await this.page.getByRole('textbox').last().fill('Too late')
    await this.answer('Was another member of staff involved?', colleagues)
    await this.answer('Was a vehicle involved?', vehicle)
  }

  denyGoods = () => this.page.getByText('No goods were involved').click()

  async sayNoGoods(): Promise<void> {
    await this.denyGoods()
    await this.next()
  }

  /** The report's own pictures can be touched up first. */
  async attachPhoto(): Promise<void> {
    await this.pickPhoto('Add file')
    await this.press('Save')
    await this.page.getByText('on device').waitFor()
  }

  async pickPhoto(button: string): Promise<void> {
    const [chooser] = await Promise.all([this.page.waitForEvent('filechooser'), this.press(button)])
    await chooser.setFiles({ name: 'gate.png', mimeType: 'image/png', buffer: picture })
  }

  async sign(): Promise<void> {
    await this.page.getByRole('button', { name: 'Type your name' }).press('Enter')
    await this.page.getByRole('textbox', { name: 'Your name' }).fill('D Whitlow')
    await this.page.getByRole('img', { name: 'Signed', exact: true }).waitFor()
  }

  async save(result = 'Saved', button = 'Save draft'): Promise<void> {
    await this.press(button)
    await this.press('Save')
    await this.page.getByRole('heading', { name: result, exact: true }).waitFor()
    await this.press('Back to the report')
  }

  /** On a phone the parts are listed on request. */
  async openPart(name: string): Promise<void> {
    await this.page.getByRole('button', { name: / Step / }).click()
    await this.page.getByRole('navigation', { name: 'Parts of the report' }).getByText(name).click()
  }

  /** Where the form is, by the name of its part. */
  async isAt(part: string): Promise<void> {
    await this.page.getByRole('region', { name: new RegExp(`^${part}, step`) }).waitFor()
  }

  async isRefused(text: string): Promise<void> {
    await expect.poll(() => this.page.getByRole('main').innerText()).toContain(text)
  }
}
