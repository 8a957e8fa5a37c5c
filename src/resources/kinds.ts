import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import type { ModuleRole } from '@/core/modules'
import { webRequestObject } from '@/core/requests'
import type { Film } from '@/shared/media/video'
import type { BookmarkKind } from '@/shared/records/bookmarks/bookmarks'

/** Something that the organisation has for everybody to look up. */
export interface ResourceRow {
  id: Id
  title: string
  bookmark: Id
  category?: string
  /** "31-12-2026" */
  date?: string
  /** How its text begins. */
  text?: string
  /** Of a document: the name to save it under, and where it is. */
  file_dwn?: string
  url?: string
  /** Of a link: where it leads. */
  url_lks?: string
}

/** A question with its answer, a piece of news, or a video. */
export interface ResourceText extends Film {
  title: string
  /** Formatted. */
  detail: string
  image?: string
  bookmark: Id
}

export interface ResourceKind {
  role: ModuleRole
  title: string
  list: string
  requestType: string
  categories: string
  /** The ending of the fields that name a category. */
  category: string
  bookmark: BookmarkKind
  /** Stands in front of the places that somebody chose. */
  prefix: string
  /** Where all that is written about one is; it opens with that. */
  text?: string
  requestText?: string
}

export const documents: ResourceKind = {
  role: 'documentsLibrary',
  title: 'Documents',
  list: constanObject.DocumentsList,
  requestType: 'Documents',
  categories: constanObject.listDocumentCategories,
  category: 'dwnctg',
  bookmark: 'document',
  prefix: 'document-',
}
export const faqs: ResourceKind = {
  role: 'faqManager',
  title: 'FAQs',
  list: constanObject.FaqsList,
  requestType: 'Faqs',
  categories: constanObject.listFaqCategories,
  category: 'faqctg',
  bookmark: 'faq',
  prefix: 'faq-',
  text: constanObject.loadFaq,
  requestText: 'displayFaqs',
}
export const links: ResourceKind = {
  role: 'linksManager',
  title: 'Useful Links',
  list: constanObject.LinksList,
  requestType: 'Links',
  categories: constanObject.listLinkCategories,
  category: 'lksctg',
  bookmark: 'link',
  prefix: 'link-',
}
export const news: ResourceKind = {
  role: 'newsManager',
  title: 'News',
  list: constanObject.NewsList,
  requestType: 'News',
  categories: constanObject.listNewsCategories,
  category: 'nwsctg',
  bookmark: 'news',
  prefix: 'news-',
  text: constanObject.loadNews,
  requestText: 'displayNews',
}
export const videos: ResourceKind = {
  role: 'videoGalleryManager',
  title: 'Videos',
  list: constanObject.VideosList,
  requestType: 'Videos',
  categories: constanObject.listVideoCategories,
  category: 'vdoctg',
  bookmark: 'video',
  prefix: 'video-',
  text: constanObject.loadVideo,
  requestText: 'playVideos',
}

export async function loadCategories({ categories, category }: ResourceKind) {
  const { data } = await webRequestObject.postRequest<{ data: Record<string, string>[] | null }>(
    'GET',
    categories,
    null,
    'Categories',
  )
  return (data ?? []).map((one) => ({
    name: String(one[`id_${category}`]),
    label: one[`category_${category}`],
  }))
}

export const loadText = ({ text, requestText }: ResourceKind, id: Id) =>
  webRequestObject.postRequest<ResourceText>('GET', address(text!, id), null, requestText)
