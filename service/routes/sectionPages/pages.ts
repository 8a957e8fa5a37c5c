import { sectionPages, type SectionPage } from '../../data/fixed/sectionPages'
import { NO_ACCESS } from '../../data/fixed/levels'
import type { SignedIn } from '../../sessions'

const mayRead = ({ accessLevel }: SignedIn, { levels }: SectionPage) =>
  !levels || levels.includes(accessLevel)

/** The pages of somebody's organisation as menus and lists have them, each with their right to it. */
export const pagesOf = (user: SignedIn) => {
  const pages = Object.entries(sectionPages[user.organisation] ?? {})
  return pages.map(([id, page]) => ({
    page_id: Number(id),
    section_menu_link: page.within,
    name: page.name,
    hint: page.hint,
    page_icon: page.icon,
    has_child: Number(pages.some(([, { within }]) => within === Number(id))),
    access_permission: mayRead(user, page) ? 1 : NO_ACCESS,
  }))
}
