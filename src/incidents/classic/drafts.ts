/*
 * Deletes a draft at the service after a question, and then has the device forget it. It resolves
 * to false, and doesn't throw, when somebody declines or the request fails; a failure is shown
 * first.
 */
import { address, constanObject } from '@/core/addresses'
import { failureText } from '@/core/failure'
import type { Id } from '@/core/ids'
import { label } from '@/core/labels'
import { mayBeDone, untilGone, webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { forgetDraft } from '@/shared/device/outbox/deleted'
import { confirm, inform } from '@/ui/dialogs'

/** Deletes what somebody began to write, if they are sure. Whether it is gone. */
export async function deleteDraft({
  inc_id,
  reference,
}: {
  inc_id: Id
  reference: string
}): Promise<boolean> {
  const sure = await confirm({
    title: label('incident', 2465, 'Delete draft'),
    text: `${label('incident', 2800, 'Delete the draft')} ${reference}?`,
    yes: 'OK',
    no: label('incident', 2107, 'Cancel'),
    danger: true,
  })
  if (!sure) return false
  try {
    const url = address(constanObject.DELETE_DRAFT_INCIDENT, inc_id)
    const type = WebRequestType.DELETE_DRAFT_INCIDENT
    await untilGone(webRequestObject.postRequestJSON('DELETE', url, {}, type, { progress: true }))
  } catch (failure) {
    // Without an answer nobody knows whether the draft is gone, so the notice leaves it open;
    // otherwise it says that the draft is still there.
    const [title, text] = mayBeDone(failure)
      ? ['No answer', 'The draft may have been deleted.']
      : [label('incident', 2668, 'Not deleted'), label('incident', 2802, 'The draft is still there.')]
    await inform({
      title,
      text: [failureText(failure), text].join('\n'),
      yes: label('incident', 2076, 'OK'),
    })
    return false
  }
  // Comes last, since a draft that couldn't be deleted must keep what the device holds of it.
  await forgetDraft(inc_id)
  return true
}
