/*
 * Holds the list of monitored titles for a page, together with the form that adds or changes one.
 * The form and the removal both get a way to renew that list, so what is shown comes from the
 * service again and is not patched here.
 */
import { remoteFlag, remoteFlagsAsked } from '@/core/features'
import { label } from '@/core/labels'
import { Loaded } from '@/core/loaded'
import { Screen } from '@/core/screen'
import { mayGiveWay } from '@/shared/forms/form'
import { deleteTitle, isMonitoring, listTitles } from '@/shared/registers/titles/requests'
import { titleTypes, type Title } from '@/shared/registers/titles/title'
import { TitleForm } from '@/shared/registers/titles/titleForm'
import { carryOut } from '@/ui/carryOut'
import { confirm } from '@/ui/dialogs'

/** The titles that the web is searched for. */
export class WebMonitoring extends Screen {
  /** Nothing where the organisation doesn't have it. */
  readonly titles = new Loaded(async (signal) => {
    // The flag is read just once per load, so it has to have arrived by then.
    await remoteFlagsAsked
    if (!remoteFlag('web-monitoring') || !isMonitoring()) return undefined
    const titles = await listTitles(signal)
    // A type may come as a number or as text: 7 and '7' find the same label. One that isn't known
    // is shown as it came.
    return titles.map((title) => ({
      ...title,
      typeName: titleTypes.find(({ id }) => id === Number(title.type))?.label ?? String(title.type),
    }))
  })
  form?: TitleForm
  writing = false

  write(title?: Title): void {
    // If the form that is there may not give way, it stays as it is, and `title` is not opened.
    if (!mayGiveWay(this.form)) return
    this.form = new TitleForm({ title, renew: () => this.titles.renew() })
    this.writing = true
  }

  async remove({ id, searchTerm }: Title): Promise<void> {
    const isSure = await confirm({
      title: 'Delete Confirmation',
      text: `Are you sure you want to delete this Title?\n“${searchTerm}”`,
      yes: label('app_common', 3688, 'Yes'),
      no: label('app_common', 3464, 'No'),
      danger: true,
    })
    if (isSure)
      await carryOut(
        () => deleteTitle(id),
        () => this.titles.renew(),
      )
  }
}
