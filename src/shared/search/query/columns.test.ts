/*
 * Checks that the fields to search by keep to the configuration held on the device until a new one
 * is downloaded, and that venues and people are chosen from their directories whichever way the
 * dropdown feature is set.
 */
import { expect, test, vi } from 'vitest'
import { keys } from '@/core/keys'
import { downloadConfiguration } from '@/shared/device/download/download'
import { service, signIn } from '../../../../tests/support/service'
import { choicesOf, directoryOf, searchColumns } from './columns'

test('people can search by what a new configuration brings', async () => {
  await signIn()
  const types = async () => {
    const column = (await searchColumns()).find(({ column }) => column === 'incidentTypeId')
    return choicesOf(column).map(({ label }) => label)
  }
  expect(await types()).not.toContain('Drone')
  service.store.run("UPDATE types SET name = 'Drone' WHERE name = 'Theft'")
  // The list was kept by the first call, so the renamed type stays unseen until the download
  // below.
  expect(await types()).not.toContain('Drone')
  keys.remove('log_TimeStamp')
  await downloadConfiguration()
  expect(await types()).toContain('Drone')
})

test.each([true, false])('venues and people can be searched for with upgrade_dropdown_v2 %s', async (on) => {
  vi.stubGlobal('APP_CONFIG', { ...APP_CONFIG, feature: { upgrade_dropdown_v2: on } })
  const columns = await searchColumns()
  expect(columns.flatMap((column) => directoryOf(column) ?? [])).toEqual(['venue', 'staff'])
  vi.unstubAllGlobals()
})
