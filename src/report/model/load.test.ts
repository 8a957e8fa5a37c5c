/*
 * Checks how the form configuration is put together from what the device has, when a part is asked
 * for anew, and which failures the form opens in spite of. Each test fills the stored
 * configuration first and then calls the loader; the two that need the server sign in to the test
 * service before that.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { configuration } from '@/core/configuration'
import { keys } from '@/core/keys'
import { PATIENCE } from '@/core/patience'
import { sampleConfiguration } from '../../../tests/support/report/sampleForm'
import { service, signIn } from '../../../tests/support/service'
import { loadFormConfiguration } from './load'

// The last test replaces the timers and `fetch`; left in place, both would reach into whatever
// runs next.
afterEach(() => void vi.useRealTimers().unstubAllGlobals())

it('makes the form of what the device has', async () => {
  keys.set('access_level', '3')
  // Ids come as texts and as numbers: '4, 5' and 7 end as '4', '5' and '7', and the module counts
  // although its id is a text.
  await configuration.replace({
    incidentConfig: sampleConfiguration.incident,
    reportCategories: sampleConfiguration.classification,
    dynamicQuestion: [...sampleConfiguration.questions.values()].map((question) => question.record),
    keyholders: [{ venue_id: '4, 5' }, { venue_id: 7 }],
    appMenuConfig: {
      modules_installed: [{ mod_id: '260' }],
      config_mandatory_fields_inci_prod_Qty: '1',
    },
  })
  expect(await loadFormConfiguration()).toEqual({
    ...sampleConfiguration,
    accessLevel: 3,
    hasCivilRecovery: true,
    productFields: ['incident_quantity'],
    venuesWithKeyholders: ['4', '5', '7'],
  })
})

it('asks anew for a form without pages, and says so when there is none', async () => {
  await signIn()
  const open = async (incidentConfig: object) => {
    await configuration.replace({ userInfo: {}, incidentConfig, reportCategories: { category: null } })
    return loadFormConfiguration()
  }
  const { incident, classification } = await open({ incident_tabs: null })
  expect(incident.incident_tabs).toHaveProperty('incident_report_tabs_sequence')
  expect(classification).toEqual({ category: [], outcome: [], type: [] })
  // Without this row the second request brings no pages either, so the loader gives up.
  service.store.run('DELETE FROM incident_configuration')
  await expect(open({})).rejects.toThrow('Your organisation has no report form yet.')
})

it('opens without questions where the network carries nothing, and not where the server refuses them', async () => {
  await signIn()
  const { incident: incidentConfig, classification: reportCategories } = sampleConfiguration
  await configuration.replace({ incidentConfig, reportCategories, dynamicQuestion: [] })
  service.cutOff()
  expect((await loadFormConfiguration()).questions.size).toBe(0)
  service.reconnect()
  service.refuseNext('Dynamic', 500)
  await expect(loadFormConfiguration()).rejects.toThrow()
  vi.useFakeTimers()
  // This request never settles, so nothing but the time limit can end the wait.
  vi.stubGlobal('fetch', () => new Promise(() => {}))
  const opened = loadFormConfiguration()
  await vi.advanceTimersByTimeAsync(PATIENCE)
  expect((await opened).questions.size).toBe(0)
})
