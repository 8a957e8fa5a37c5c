/*
 * One journey gives a report its place in three ways, one after the other: a point on the map,
 * several venues around a postcode, and a description in words. After each way it saves and reads
 * the stored report, so it also shows that the same report is rewritten and that an earlier place
 * does not linger.
 */
import { expect } from 'vitest'
import { journey, type Journey } from '../../../tests/support/journey'
import { FormPage } from '../../../tests/support/report/formPage'

/**
 * Expecting a single row makes each use also a check that repeated saving did not create a second
 * report.
 */
const sent = ({ service }: Journey) => {
  const reports = service.store.all<{ id: number; sent: string }>(
    'SELECT id, sent FROM incidents WHERE temporary_id IS NOT NULL',
  )
  expect(reports).toHaveLength(1)
  return { id: reports[0].id, ...JSON.parse(reports[0].sent) }
}

journey(
  'a place is marked, found or described, also without a network, and comes back whole',
  async (walk) => {
    const { page, signIn, device } = walk
    const form = new FormPage(page)
    const found = page.getByText('3 Venues selected').first()
    await signIn({ route: '/createIncident' })
    await page.waitForFunction('navigator.serviceWorker.controller')
    await form.classify('Goods not recovered', 'Theft')

    await form.press('On a map')
    await form.next()
    await form.isRefused('Please mark the place on the map.')
    // A latitude alone is not enough, so Next has to be refused with an example of the format.
    await form.question('Coordinates').getByRole('textbox').fill('51.5')
    await form.next()
    await page.getByText('Please write them like this: 51.5072, -0.1276').waitFor()
    await form.press('Where I am now')
    await page.getByText('Stratford').waitFor()
    await device.restart()
    await form.next()
    await form.write('Title', 'In the street')
    await form.save()
    expect(sent(walk)).toMatchObject({
      locationType: '3',
      addLocationFields: {
        ...{ newPoint: 1, lat: 51.5072, lng: -0.1276 },
        address_1: expect.stringContaining('Stratford'),
      },
    })

    await device.offline()
    await form.press('Back')
    await form.press('Several')
    await page.getByRole('textbox', { name: 'Postcode' }).fill('SO14')
    await form.press('Find')
    await form.isRefused('Looking for a postcode needs a network.')
    await device.online()
    // Find is pressed anew in each round, because a press made just after the network returns may
    // still fail.
    await expect
      .poll(async () => {
        await form.press('Find')
        return found.isVisible()
      })
      .toBe(true)
    await form.save()
    const several = sent(walk)
    expect(several).toMatchObject({ locationType: '4', postcode: 'SO14', radius: '5', regions: [1] })
    expect(several.venues).toHaveLength(3)

    await page.goto(`dashboard.html#/incident/${several.id}/edit`)
    // A draft opens where it was left.
    await found.waitFor()
    await form.press('In words')
    await page.getByPlaceholder('Such as a street').fill('Behind the mill')
    await form.save()
    expect(sent(walk)).toMatchObject({ locationType: '5', notes: 'Behind the mill' })
    // toMatchObject ignores additional members, so the venues of the earlier choice need a check
    // of their own.
    expect(sent(walk)).not.toHaveProperty('venues')
  },
)
