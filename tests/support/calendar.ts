import type { Page } from 'playwright-core'
import type { LocalService } from './localService'

/** The manager's calendar has nothing of the past that a press could hit, whatever the time is. */
export function freeWeek({ store }: LocalService): void {
  store.run('DELETE FROM working_hours WHERE user_id = 1')
  store.run('UPDATE message_copies SET deleted = 1 WHERE user_id = 1')
  store.run('UPDATE incidents SET reporter_id = 2 WHERE reporter_id = 1')
}

/** Presses the week's Tuesday at a quarter to eleven. */
export async function pressTuesday(page: Page): Promise<void> {
  const quarter = page.locator('.fc-timegrid-slot-lane[data-time="10:45:00"]')
  const tuesday = await page.locator('.fc-timegrid-col.fc-day').nth(1).boundingBox()
  const { x, height } = (await quarter.boundingBox())!
  // News may still move the calendar down, and early in the day the time lies below what is seen. The column lies above the line.
  await quarter.click({ position: { x: tuesday!.x - x + 40, y: height / 2 }, force: true })
}
