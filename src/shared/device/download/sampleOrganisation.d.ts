/** Answers of the local service as JSON texts; tools/sampleOrganisation.ts makes them. */
declare module 'virtual:sample-organisation' {
  export const configuration: string
  export const questions: string
}
