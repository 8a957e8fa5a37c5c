import { readFileSync } from 'node:fs'

/** The pages' configuration of a deployment whose people sign in at the identity service. */
export const hostedConfiguration = () =>
  ['public/appconfig.js', 'service/routes/hosted/appconfig.js']
    .map((file) => readFileSync(file, 'utf8'))
    .join('\n')
