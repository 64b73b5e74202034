/** Every route has its row in the table of pages, and every row its route. */
import { readdirSync } from 'node:fs'

import { addressOf, COMING_PAGES, PAGES } from '../src/core/pages.ts'

/** One line for each page that lacks the other half. */
export function pagesWithoutTheirPair(): string[] {
  const routes = readdirSync('src/screens', { recursive: true, encoding: 'utf8' })
    .map((name) => name.replaceAll('\\', '/'))
    .filter((name) => /(^|\/)[^_+/][^/]*\.[jt]sx?$/.test(name))
    .map((name) => `/${name.replace(/\([^/]*\)\//g, '').replace(/(^|\/)index\.[jt]sx?$|\.[jt]sx?$/, '')}`)
  const rows: string[] = PAGES.map(({ path }) => path)
  const built = rows.map(addressOf)
  return [
    ...routes
      .filter((path) => !rows.includes(path))
      .map((path) => `${path} needs a row in src/core/pages.ts`),
    ...rows
      .filter((path) => !routes.includes(path))
      .map((path) => `${path} has a row, but no file in src/screens`),
    ...rows.filter((path, index) => rows.indexOf(path) < index).map((path) => `${path} has two rows`),
    // Its old row would go on deciding who may open it.
    ...COMING_PAGES.filter(({ path }) => built.includes(addressOf(path))).map(
      ({ path }) => `${path} is built, so its row among the coming pages goes`,
    ),
  ]
}
