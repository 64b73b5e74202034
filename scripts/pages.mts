/** Every route has its row in the table of pages, and every row its route. */
import { readdirSync } from 'node:fs'

import { PAGES } from '../src/core/pages.ts'

/** One line for each page that lacks the other half. */
export function pagesWithoutTheirPair(): string[] {
  const routes = readdirSync('src/screens', { recursive: true, encoding: 'utf8' })
    .map((name) => name.replaceAll('\\', '/'))
    .filter((name) => /(^|\/)[^_+/][^/]*\.tsx$/.test(name))
    .map((name) => `/${name.replace(/\([^/]*\)\//g, '').replace(/(^|\/)index\.tsx$|\.tsx$/, '')}`)
  const rows: string[] = PAGES.map(({ path }) => path)
  return [
    ...routes
      .filter((path) => !rows.includes(path))
      .map((path) => `${path} needs a row in src/core/pages.ts`),
    ...rows
      .filter((path) => !routes.includes(path))
      .map((path) => `${path} has a row, but no file in src/screens`),
    ...rows.filter((path, index) => rows.indexOf(path) < index).map((path) => `${path} has two rows`),
  ]
}
