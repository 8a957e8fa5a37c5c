import type { StepDefinition, Steps } from './contract'

const definitions = import.meta.glob<StepDefinition | StepDefinition[]>('./**/*.step.ts', {
  eager: true,
  import: 'default',
})

/** The steps of the form: every file named `….step.ts` below this folder defines one, or one for each of several fields. */
export const steps: Steps = Object.values(definitions).flat()
