import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../tools/temporary'
import { openStore, type Store } from './store'

test('a newer version completes what is there, and invents nothing about what people reported', async () => {
  const file = join(temporaryFolder(), 'service.db')
  const earlier = await openStore(file)
  const sent = '{"report_title":"Written by somebody"}'
  earlier.run('UPDATE incidents SET sent = ?', [sent])
  const known = (store: Store) => [
    store.all('SELECT id, record FROM questions'),
    store.all('SELECT id, url FROM resources'),
    store.all('SELECT * FROM resource_subjects'),
  ]
  const complete = known(earlier)
  earlier.execute(`DROP TABLE incident_trail; DROP TABLE resource_subjects;
    UPDATE resources SET url = '' WHERE kind = 'video';
    UPDATE questions SET record = json_set(record, '$.cross_match_check', 0);
    DELETE FROM first_data WHERE feature IN ('incidentReports', 'incidentTrail', 'earlierVersions')`)
  earlier.close()

  const store = await openStore(file)
  expect(store.all('SELECT DISTINCT sent FROM incidents')).toEqual([{ sent }])
  expect(store.count('incident_trail')).toBe(0)
  expect(known(store)).toEqual(complete)
  store.close()
})
