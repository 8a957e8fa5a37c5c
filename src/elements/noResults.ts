/** What every list says that found nothing, spelt as people know it. */
export const NO_RESULTS = 'Retured zero results.'
