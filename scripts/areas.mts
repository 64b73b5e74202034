/**
 * The areas of `core` and of `books`, lowest first. A module imports from its own area and from those before it,
 * so a rule has one place where it can stand; types alone may come from anywhere. And nothing that users run
 * imports test code, which stands in folders named `testing`.
 */
import { readdirSync, readFileSync } from 'node:fs'

const AREAS = {
  core: `values records money catalogue sales parties stock staff projects trade activity team supportAccess
    memberships purchases expenses accounting repairs rentals food till settings wholesale
    personal reports trash imports messaging attachments`.split(/\s+/),
  books: `frame attachments money parties stock food sales accounting expenses projects purchases rentals
    memberships repairs staff catalogue settings till wholesale personal trash imports
    messaging`.split(/\s+/),
}

const IMPORT = /^(?:import|export) (?<names>[^'"]*?)from '(?<module>[^']+)'/gms
/** Of code that is loaded later, or only run. */
const BARE_IMPORT = /(?:^import |\b(?:import|require)\()'(?<module>[^']+)'/gm
const isTest = (path: string) => /\/testing\/|\.test\.tsx?$/.test(path)
const isOnlyTypes = (names: string) =>
  names.startsWith('type ') || /^\{(\s*type [^,}]+,?)+\s*\}\s*$/.test(names)

/** What is wrong with one import, or nothing. */
function faultOf(file: string, module: string, names: string): string | undefined {
  if (isTest(file) || isOnlyTypes(names)) return undefined
  if (isTest(`${module}/`)) return 'imports test code'

  const [, floor, area = ''] = /^src\/(core|books)\/([^/]+)\//.exec(file) ?? []
  const [, otherFloor, otherArea = ''] = /^@\/(core|books)\/([^/]+)\//.exec(module) ?? []
  if (!floor || floor !== otherFloor) return undefined

  const order = AREAS[floor as keyof typeof AREAS]
  const unlisted = [area, otherArea].find((each) => !order.includes(each))
  if (unlisted) return `needs a place for "${unlisted}" in scripts/areas.mts`
  return order.indexOf(otherArea) > order.indexOf(area) ? 'imports from an area above its own' : undefined
}

/** One line for each import that breaks the order. */
export function importsOutOfOrder(): string[] {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter((name) => /\.tsx?$/.test(name))
    .map((name) => `src/${name.replaceAll('\\', '/')}`)
  return files.flatMap((file) => {
    const code = readFileSync(file, 'utf8')
    return [...code.matchAll(IMPORT), ...code.matchAll(BARE_IMPORT)].flatMap(({ groups }) => {
      const { names = '', module = '' } = groups ?? {}
      const fault = faultOf(file, module, names)
      return fault ? [`${file} ${fault}: ${module}`] : []
    })
  })
}
