/** The files behind the faces of documents. */
import type { ThemeSettings } from '@/core/settings/settings'

type FaceFiles = {
  readonly family: string
  /** The bundled file of each weight. */
  readonly weights: readonly (readonly [weight: number, file: number])[]
}

const THMANYAH: FaceFiles = {
  family: 'ThmanyahSans',
  weights: [
    [400, require('@/features/print/faces/thmanyah400.woff2')],
    [500, require('@/features/print/faces/thmanyah500.woff2')],
    [700, require('@/features/print/faces/thmanyah700.woff2')],
  ],
}

export const FONT_FILES: ReadonlyMap<string, FaceFiles> = new Map([
  ['thmanyah', THMANYAH],
  [
    'plex',
    {
      family: 'IBM Plex Sans Arabic',
      weights: [
        [400, require('@/features/print/faces/plex400.woff2')],
        [500, require('@/features/print/faces/plex500.woff2')],
        [700, require('@/features/print/faces/plex700.woff2')],
      ],
    },
  ],
  [
    'cairo',
    {
      family: 'Cairo',
      weights: [
        [400, require('@/features/print/faces/cairo400.woff2')],
        [500, require('@/features/print/faces/cairo500.woff2')],
        [700, require('@/features/print/faces/cairo700.woff2')],
      ],
    },
  ],
])

/** The rules that load a face. `addressOf` tells where a bundled file is found, or gives the file itself as an address. */
export async function faceRules(
  { font }: Pick<ThemeSettings, 'font'>,
  addressOf: (file: number) => Promise<string>,
): Promise<string> {
  const { family, weights } = FONT_FILES.get(font) ?? THMANYAH
  const rules = weights.map(async ([weight, file]) => {
    const source = `url(${await addressOf(file)}) format('woff2')`
    return `@font-face{font-family:'${family}';font-style:normal;font-weight:${weight};src:${source}}`
  })
  return (await Promise.all(rules)).join('')
}
