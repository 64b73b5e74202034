/** A page that holds one script and nothing else, to try the database in a browser without the app. */
import type { BrowserContext, Page } from '@playwright/test'
import { buildSync } from 'esbuild'

/** Never asked for over the network. Only "localhost" gets the tabs' locks without https. */
const ADDRESS = 'http://localhost/database'

/** Bundles `source`, whose imports start at the project's root, as a build with these settings. */
export function bundle(
  source: string,
  settings: Readonly<Record<string, string>> = {},
  platform: 'browser' | 'node' = 'browser',
): string {
  const env = Object.entries({ EXPO_PUBLIC_FIREBASE_API_KEY: '', ...settings })
  const { outputFiles } = buildSync({
    stdin: { contents: source, resolveDir: process.cwd() },
    bundle: true,
    platform,
    write: false,
    jsx: 'automatic',
    loader: { '.woff2': 'dataurl' },
    define: {
      'process.env': '{}',
      ...Object.fromEntries(env.map(([name, value]) => [`process.env.${name}`, JSON.stringify(value)])),
    },
  })
  return outputFiles.map(({ text }) => text).join('')
}

export async function openScriptTab(context: BrowserContext, script: string): Promise<Page> {
  const page = await context.newPage()
  await page.route(ADDRESS, (route) =>
    route.fulfill({ contentType: 'text/html', body: '<title>tab</title>' }),
  )
  await page.goto(ADDRESS)
  await page.addScriptTag({ content: script })
  return page
}
