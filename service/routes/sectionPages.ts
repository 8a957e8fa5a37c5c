/*
 * Lists the pages under a section and hands out the text of one. Both start from `pagesOf` for the
 * person asking; pages without access are left out of the list and refused when opened.
 */
import { NO_ACCESS } from '../data/fixed/levels'
import { sectionPages } from '../data/fixed/sectionPages'
import { Refusal } from '../refusal'
import type { Service, With } from '../server'
import { pagesOf } from './sectionPages/pages'

/** The pages that an organisation hangs under the sections of its menu. */
export default function routes(app: Service): void {
  app.get<With<'id' | 'kind'>>('/api/v1/listPages/:id/:kind', async ({ user, params }) =>
    pagesOf(user).filter(
      ({ section_menu_link, access_permission }) =>
        section_menu_link === Number(params.id) && access_permission !== NO_ACCESS,
    ),
  )

  app.get<With<'id'>>('/api/v1/getPageDetails/:id', async ({ user, params }) => {
    const page = pagesOf(user).find(({ page_id }) => page_id === Number(params.id))
    if (!page) throw new Refusal(404, 'This page no longer exists.')
    if (page.access_permission === NO_ACCESS) throw new Refusal(403, 'You are not allowed to read this page.')
    const { name, page_icon, page_id } = page
    // The text is looked up by organisation and page id, so every page that can be opened needs
    // its entry there.
    return { name, page_icon, data: sectionPages[user.organisation]![page_id].text }
  })
}
