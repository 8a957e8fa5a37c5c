/*
 * Holds a web-monitoring title while somebody writes it, be it new or already listed. What the
 * opener passes in decides the wording, the first values and the requests: `save` checks the
 * fields, then either updates the title or creates it and, given an incident, links it in a second
 * step. Being busy, telling what changed and keeping a refusal are left to `Entry`.
 */
import type { Id } from '@/core/ids'
import { Entry } from '@/shared/forms/entries/entry'
import { problemsOf, type Field, type NameOf } from '@/shared/forms/recordForm/fields'
import type { SavedForm } from '@/ui/SavingDialog.vue'
import { createTitle, linkNewTitle, updateTitle } from './requests'
import { blankTitle, fieldsOf, titleTypes, type Title, type TitleFields } from './title'

interface About {
  /** The title that is changed; a new one without it. */
  title?: Title
  /** A new one is linked to this incident. */
  incident?: Id
  /** What a new one begins with. */
  term?: string
  /** Brings what lies behind up to date. */
  renew: () => unknown
}

/** A title while somebody writes it. */
export class TitleForm extends Entry<TitleFields> implements SavedForm {
  readonly title: string
  readonly success: string
  readonly ready = true
  readonly about: string
  written: TitleFields
  readonly fields: Field<NameOf<TitleFields>>[] = [
    { name: 'searchTerm', label: 'Title', required: true },
    { name: 'type', label: 'Type', as: 'choice', options: titleTypes, required: true },
    { name: 'priorityTerms', label: 'Priority Terms' },
    { name: 'keyTerms', label: 'Key Terms' },
    { name: 'blockedTerms', label: 'Block Terms' },
  ]

  constructor(private readonly of: About) {
    super()
    const { title, incident, term } = of
    this.title = title ? 'Edit title' : 'Add title'
    this.success = title
      ? 'The title was changed.'
      : incident
        ? 'The title was added and linked.'
        : 'The title was added.'
    // Title 7 gives "title 7", a new one for incident 12 "title new for incident 12".
    this.about = ['title', title?.id ?? 'new', ...(incident ? ['for incident', incident] : [])].join(' ')
    this.written = title ? fieldsOf(title) : blankTitle(term)
  }

  override show(): Promise<void> {
    return this.open(!!this.of.title)
  }

  protected override get problems() {
    return problemsOf([{ fields: this.fields }], this.written)
  }

  /**
   * The key is the name that `save` gives to `takeStep`, so change both together.
   */
  protected override get laterSteps(): Record<string, string> {
    return this.of.incident ? { link: 'The title is there, but not linked with the incident.' } : {}
  }

  async save(): Promise<boolean> {
    if (this.busy || !this.check()) return false
    const { title, incident } = this.of
    // Copied before the first request, so that creating and linking send the same values even if
    // somebody types on in between.
    const fields = { ...this.written }
    await this.submit(async (sent) => {
      if (title)
        return updateTitle(
          title.id,
          this.asChanged((written) => written),
          sent,
        )
      // If this fails, the linking below isn't reached.
      await createTitle(fields, sent)
      return incident && this.takeStep('link', sent, (step) => linkNewTitle(incident, fields, step))
    })
    return !this.refusal
  }

  protected override renew(): unknown {
    return this.of.renew()
  }
}
