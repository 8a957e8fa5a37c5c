/*
 * Makes several changes to one table at once, then clears the copies of server data, and reads
 * back what is left. The second test counts on the four rows that the first leaves in
 * `createReportFiles`, so they run in this order.
 */
import { expect, test } from 'vitest'
import { dataBaseObj } from './tables'

test('changes made at the same moment never lose rows', async () => {
  const table = 'createReportFiles'
  await Promise.all(
    [1, 2, 3, 4].map((tempId) => dataBaseObj.insertData(table, { tempId, incidentTempId: '-1' })),
  )
  // The text '2' finds the row stored with the number 2, as `same` looks past the type. No row has
  // 9, so that deletion tells false.
  const [marked, removed, missing] = await Promise.all([
    dataBaseObj.update(table, { status: '1' }, 'tempId', '2'),
    dataBaseObj.deleteRows(table, 'tempId', 3),
    dataBaseObj.deleteRows(table, 'tempId', 9),
    dataBaseObj.insertData(table, { tempId: 5 }),
  ])
  expect([marked, removed, missing]).toEqual([true, true, false])
  expect(await dataBaseObj.getDatafromDataBase(table)).toEqual([
    { tempId: 1, incidentTempId: '-1' },
    { tempId: 2, incidentTempId: '-1', status: '1' },
    { tempId: 4, incidentTempId: '-1' },
    { tempId: 5 },
  ])
  expect(await dataBaseObj.checkRecordIsExist(table, 'incidentTempId', -1)).toBe(true)
  expect([
    await dataBaseObj.checkRecordIsExist(table),
    await dataBaseObj.checkRecordIsExist('markers'),
  ]).toEqual([true, false])
})

test('clearing forgets copies of server data, and nothing that waits to be sent', async () => {
  // `listVenues` keeps its whole list as one row, so its first row is `[{ id: 1 }]`, while two
  // questions become two rows.
  await dataBaseObj.replaceDocuments({ listVenues: [{ id: 1 }], dynamicQuestion: [{ id: 1 }, { id: 2 }] })
  expect([
    await dataBaseObj.firstRow('listVenues'),
    await dataBaseObj.countNoOfRow('dynamicQuestion'),
  ]).toEqual([[{ id: 1 }], 2])
  await dataBaseObj.clearAllTableData()
  expect([
    await dataBaseObj.firstRow('listVenues'),
    await dataBaseObj.countNoOfRow('dynamicQuestion'),
    await dataBaseObj.countNoOfRow('createReportFiles'),
  ]).toEqual([undefined, 0, 4])
})
