import { expect, test } from 'vitest'
import { mediaItem } from '@/shared/media/items'
import { readQueue } from '@/shared/device/outbox/queue'
import { pictureKinds } from '@/shared/media/recordPictures/kinds'
import { RecordPictures } from '@/shared/media/recordPictures/recordPictures'
import { fields } from '@/shared/questions/formFields'
import { openPages } from '../../../tests/support/report/openPages'
import { keepPictures } from './keepFile'

test('the pictures of a vehicle wait for the report that it was added to, the profile picture first', async () => {
  const { report } = await openPages([[fields.vehicles]])
  const pictures = new RecordPictures(pictureKinds.vehicle)
  const photo = (name: string) => mediaItem(new File(['GIF89a'], name))
  pictures.items = [await photo('back.gif')]
  pictures.profile = [await photo('front.gif')]
  const fileid = await keepPictures(report, pictures)
  expect(fileid).toEqual([pictures.profile[0].id, pictures.items[0].id])
  expect((await readQueue()).createReportFiles).toMatchObject(
    fileid.map((id) => ({
      moduleId: '6',
      timeStamp: String(id),
      incidentTempId: String(report.incidentTempId),
    })),
  )
})
