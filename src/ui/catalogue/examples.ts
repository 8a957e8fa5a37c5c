import type { Component } from 'vue'

/** Every `….example.vue` stands beside what it shows and appears here by itself. */
const pages = import.meta.glob<{ default: Component }>('/src/**/*.example.vue')
const sources = import.meta.glob<string>('/src/**/*.example.vue', { query: '?raw', import: 'default' })

export const examples = Object.entries(pages)
  .map(([path, page]) => {
    const name = path.split('/').at(-1)!.replace('.example.vue', '')
    const words = name.replace(/([a-z\d])([A-Z])/g, '$1 $2').toLowerCase()
    return {
      /** Its address in the catalogue. */
      name,
      title: words[0].toUpperCase() + words.slice(1),
      folder: path.split('/')[2],
      page,
      source: sources[path],
    }
  })
  .sort((a, b) => a.title.localeCompare(b.title))

/** The folders below src that have examples, the most general first. */
export const folders = [...new Set(['ui', 'elements', 'shared', ...examples.map(({ folder }) => folder)])]
