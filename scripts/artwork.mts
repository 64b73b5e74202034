/**
 * `npm run artwork`: draws what `src/ui/assets/artwork.json` lists from the picture packages into the same
 * folder, so that only what the app uses is shipped. To add an icon or a picture, list it there and run this.
 */
import { copyFileSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import subsetFont from 'subset-font'

type IconSet = {
  icons: Record<string, { body: string; width?: number; height?: number }>
  width?: number
  height?: number
}

const ASSETS = 'src/ui/assets'
const readJson = (path: string) => JSON.parse(readFileSync(path, 'utf8'))

const listed: {
  flatIcons: string[]
  tabIcons: string[]
  pictures: Record<string, string>
  brandMarks: Record<string, string>
} = readJson(`${ASSETS}/artwork.json`)

function iconOf(set: IconSet, name: string) {
  const icon = set.icons[name]
  if (!icon) throw new Error(`The package has no icon named ${name}.`)
  return { width: set.width, height: set.height, ...icon }
}

function writeTable(file: string, constant: string, rows: [name: string, source: string][]): void {
  const lines = rows.map(([name, source]) => `  '${name}': ${source},\n`).join('')
  const header = '// Written by `npm run artwork` from artwork.json.\n'
  writeFileSync(`${ASSETS}/${file}`, `${header}export const ${constant} = {\n${lines}}\n`)
}

const solar: IconSet = readJson('node_modules/@iconify-json/solar/icons.json')
// Hundredths of a grid of 24 are finer than any screen draws, and the further digits only add to the download.
const solarBody = (name: string) => iconOf(solar, name).body.replace(/(\.\d\d)\d+/g, '$1')
writeTable(
  'flatIcons.ts',
  'FLAT_ICONS',
  listed.flatIcons.map((name) => [name, `'${solarBody(`${name}-bold-duotone`)}'`]),
)

const solarSvg = (name: string) => `'<svg viewBox="0 0 24 24">${solarBody(name)}</svg>'`
writeTable(
  'tabIcons.ts',
  'TAB_ICONS',
  listed.tabIcons.map((name) => [
    name,
    `{ plain: ${solarSvg(`${name}-linear`)}, filled: ${solarSvg(`${name}-bold`)} }`,
  ]),
)

const logos: IconSet = readJson('node_modules/@iconify-json/logos/icons.json')
writeTable(
  'brandMarks.ts',
  'BRAND_MARKS',
  Object.entries(listed.brandMarks).map(([brand, name]) => {
    const { body, width, height } = iconOf(logos, name)
    // A mark of one outline takes the colour that it is drawn with.
    const isOneOutline = body.split('<path').length === 2
    const drawing = isOneOutline ? body.replace(/<path( fill="[^"]*")?/, '<path fill="currentColor"') : body
    return [brand, `'<svg viewBox="0 0 ${width} ${height}">${drawing}</svg>'`]
  }),
)

rmSync(`${ASSETS}/3d`, { recursive: true, force: true })
mkdirSync(`${ASSETS}/3d`)
for (const [name, emoji] of Object.entries(listed.pictures)) {
  copyFileSync(`node_modules/@lobehub/fluent-emoji-3d/assets/${emoji}.webp`, `${ASSETS}/3d/${name}.webp`)
}
writeTable(
  'pictures.ts',
  'PICTURES',
  Object.keys(listed.pictures).map((name) => [name, `require('./3d/${name}.webp')`]),
)

/** The faces for a browser, which has to fetch them: the letters of Arabic and of Western Europe, for screens alone. */
const FACES = {
  text: 'ibm-plex-sans-arabic/400Regular/IBMPlexSansArabic_400Regular',
  textBold: 'ibm-plex-sans-arabic/700Bold/IBMPlexSansArabic_700Bold',
  figures: 'ibm-plex-mono/500Medium/IBMPlexMono_500Medium',
  figuresBold: 'ibm-plex-mono/600SemiBold/IBMPlexMono_600SemiBold',
}

const LETTERS: readonly (readonly [first: number, last: number])[] = [
  [0x20, 0x7e],
  [0xa0, 0xff],
  [0x600, 0x6ff],
  // Marks of direction, dashes, quotes and the minus sign.
  [0x200c, 0x203a],
  [0x2066, 0x2069],
  [0x2212, 0x2212],
]

const letters = LETTERS.flatMap(([first, last]) =>
  Array.from({ length: last - first + 1 }, (_, at) => String.fromCodePoint(first + at)),
).join('')

const asSubset = { targetFormat: 'woff2', noHinting: true } as const

async function writeFaces(folder: string, sources: Readonly<Record<string, string>>): Promise<void> {
  mkdirSync(folder, { recursive: true })
  for (const [name, source] of Object.entries(sources)) {
    const whole = readFileSync(`node_modules/@expo-google-fonts/${source}.ttf`)
    writeFileSync(`${folder}/${name}.woff2`, await subsetFont(whole, letters, asSubset))
  }
}

await writeFaces(`${ASSETS}/faces`, FACES)

/** The faces of printed documents, in three weights each. A free face stands in for the licensed first one. */
const PAPER_FACES = {
  thmanyah: { folder: 'tajawal', name: 'Tajawal' },
  plex: { folder: 'ibm-plex-sans-arabic', name: 'IBMPlexSansArabic' },
  cairo: { folder: 'cairo', name: 'Cairo' },
}
const WEIGHTS = ['400Regular', '500Medium', '700Bold']

await writeFaces(
  'src/features/print/faces',
  Object.fromEntries(
    Object.entries(PAPER_FACES).flatMap(([face, { folder, name }]) =>
      WEIGHTS.map((weight) => [`${face}${weight.slice(0, 3)}`, `${folder}/${weight}/${name}_${weight}`]),
    ),
  ),
)
