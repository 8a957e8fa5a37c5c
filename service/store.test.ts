import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../tools/temporary'
import { openStore } from './store'

test('a newer version invents nothing about the incidents that people reported', async () => {
  const file = join(temporaryFolder(), 'service.db')
  const earlier = await openStore(file)
  const sent = '{"report_title":"Written by somebody"}'
  earlier.run('UPDATE incidents SET sent = ?', [sent])
  earlier.execute(`DROP TABLE incident_trail;
    DELETE FROM first_data WHERE feature IN ('incidentReports', 'incidentTrail')`)
  earlier.close()

  const store = await openStore(file)
  expect(store.all('SELECT DISTINCT sent FROM incidents')).toEqual([{ sent }])
  expect(store.count('incident_trail')).toBe(0)
  store.close()
})
