import type { QuestionRecord } from '@/shared/questions/question'

const organisation = () => import('virtual:sample-organisation')

/** A full configuration to show the application with, as the server would send it. */
export const mockGetAllConfig = {
  getData: async () => new Blob([(await organisation()).configuration]),
}

/** The questions that go with it. */
export const mockgenerateDynamicQuestion = {
  getData: async () => JSON.parse((await organisation()).questions) as QuestionRecord[],
}
