/*
 * Checks how a published catalogue is read, merged with the films that came with the app, and
 * turned into addresses and lengths. A document is refused whole when its form is wrong, while a
 * faulty film is dropped alone. Most cases start from one sound entry and change a single field,
 * so each result can be laid to that field.
 */
import { WALKTHROUGHS } from './builtIn'
import {
  availableWalkthroughs,
  mergeWalkthroughs,
  parseWalkthroughCatalog,
  posterUrl,
  toWalkthroughCatalog,
  videoUrl,
  walkthroughCatalogUrl,
  walkthroughClock,
  walkthroughFor,
  walkthroughLength,
} from './catalogue'

const cafe = { id: 'cafe', businessTypes: ['cafe'], title: 'المقهى', seconds: 60, version: 2 }

/**
 * Wraps entries in a document of the form that the app reads, so that the cases below can deal
 * with the entries alone.
 */
const read = (...videos: unknown[]) => parseWalkthroughCatalog({ schema: 1, videos })

describe('a catalogue', () => {
  it.each([
    { what: 'a list', document: [cafe] },
    { what: 'nothing', document: null },
    { what: 'one without films', document: { schema: 1 } },
    { what: 'one of a later form', document: { schema: 2, videos: [] } },
    { what: 'one whose form is a text', document: { schema: '1', videos: [] } },
  ])('is refused: $what', ({ document }) => {
    // Null is not the same as an empty list. Merging null keeps the films that came with the app,
    // while an empty list makes them all unavailable.
    expect(parseWalkthroughCatalog(document)).toBeNull()
  })

  // There is an upper limit on the form and no lower one, and a missing form counts as 1.
  it.each([{ schema: 0, videos: [] }, { schema: -1, videos: [] }, { videos: [] }])(
    'is read: %j',
    (document) => {
      expect(parseWalkthroughCatalog(document)).toEqual([])
    },
  )

  it.each([
    { why: 'a later player is asked for', change: { minBuild: 2 } },
    { why: 'the player is not a number', change: { minBuild: null } },
    { why: 'the id has a capital', change: { id: 'Cafe' } },
    { why: 'the id begins with a digit', change: { id: '1-cafe' } },
    { why: 'the id would leave its folder', change: { id: '../cafe' } },
    { why: 'there is no title', change: { title: ' ' } },
    { why: 'it takes no time', change: { seconds: 0 } },
    { why: 'the version is no whole number', change: { version: 1.5 } },
    { why: 'the version is 0', change: { version: 0 } },
    { why: 'its trades are a word', change: { businessTypes: 'cafe' } },
  ])('passes over a film when $why', ({ change }) => {
    // The sound film that follows shows that a faulty one does not end the reading.
    expect(read({ ...cafe, ...change }, { ...cafe, id: 'next' })?.map(({ id }) => id)).toEqual(['next'])
  })

  it('takes the first of two films with one id, and what is missing from the film that came with the app', () => {
    // The first id is trimmed before it is compared, so it clashes with the second and wins. Its
    // minBuild of 1 equals the app's own player build, which is still accepted.
    const films = read(
      { ...cafe, id: ' cafe ', minBuild: 1 },
      { ...cafe, title: 'آخر' },
      { ...cafe, id: 'new' },
    )
    const known = WALKTHROUGHS.find(({ id }) => id === 'cafe')
    // The film called new has nothing to borrow from: its blurb is empty and its aspects are the
    // defaults, which the known film shares.
    expect(films).toEqual([
      { ...known, title: 'المقهى', seconds: 60, version: 2 },
      { ...known, id: 'new', blurb: '', title: 'المقهى', seconds: 60, version: 2 },
    ])
  })

  it('keeps the trades that it knows', () => {
    // Unknown trades are dropped one by one and the film stays. Were none known, it would stay
    // with an empty list and be no trade's own film.
    const [film] = read({ ...cafe, businessTypes: ['cafe', 'circus', 7] }) ?? []
    expect(film?.businessTypes).toEqual(['cafe'])
  })

  it('describes the films that came with the app as they are, but for the last digits of their shapes', () => {
    // The written catalogue rounds both aspects to four places, so the films cannot come back
    // exactly equal. Going through JSON makes the test read what would really be sent.
    const rounded = WALKTHROUGHS.map((film) => ({ ...film, aspect: 0.3965, posterAspect: 0.4609 }))
    expect(parseWalkthroughCatalog(JSON.parse(JSON.stringify(toWalkthroughCatalog())))).toEqual(rounded)
  })

  it('decides alone which films there are', () => {
    // The published cafe takes the place of the built-in one, and the others are kept as
    // unavailable. The count is therefore unchanged, though one film can be watched.
    const films = mergeWalkthroughs(read(cafe) ?? null)
    expect(films).toHaveLength(WALKTHROUGHS.length)
    expect(availableWalkthroughs(films).map(({ title }) => title)).toEqual(['المقهى'])
    expect(walkthroughFor('restaurant', films)).toBeNull()
    expect(availableWalkthroughs(mergeWalkthroughs(null))).toHaveLength(WALKTHROUGHS.length)
  })
})

describe('the addresses of a film', () => {
  const folder = 'https://api.example.com/api/desktop/updates/videos/'

  // A reference that is neither a whole https address nor a plain file name of a known kind is
  // dropped, and the id names the file instead. So a space, http, a step out of the folder, a
  // strange ending or a bare ending all lead to cafe.mp4. A whole address is used as it stands,
  // without the version.
  it.each([
    { file: undefined, address: `${folder}cafe.mp4?v=2` },
    { file: 'cafe.long.v2.webp', address: `${folder}cafe.long.v2.webp?v=2` },
    { file: 'https://films.example.com/a b.mp4', address: `${folder}cafe.mp4?v=2` },
    { file: 'https://films.example.com/a.mp4', address: 'https://films.example.com/a.mp4' },
    { file: 'http://films.example.com/a.mp4', address: `${folder}cafe.mp4?v=2` },
    { file: '../secret.mp4', address: `${folder}cafe.mp4?v=2` },
    { file: 'cafe.exe', address: `${folder}cafe.mp4?v=2` },
    { file: '.mp4', address: `${folder}cafe.mp4?v=2` },
  ])('for the file $file', ({ file, address }) => {
    const [film] = read({ ...cafe, file }) ?? []
    // The slashes at the end of the base are removed first, or the address would hold them twice.
    expect(film && videoUrl('https://api.example.com//', film)).toBe(address)
  })

  it('are found by the id of a film that came with the app', () => {
    expect(posterUrl('', 'office')).toBe('/api/desktop/updates/videos/office.jpg?v=1')
    // A bare id is looked up among the built-in films alone, and an unknown one throws, so no
    // address is made up for it.
    expect(() => videoUrl('', 'circus')).toThrow('unknown walkthrough: circus')
    expect(walkthroughCatalogUrl('https://api.example.com/')).toBe(`${folder}catalog.json`)
  })
})

// The phrase rounds to whole minutes and gives at least one: 90 seconds are 1.5 minutes and become
// 2. The clock rounds to whole seconds before it divides, so 59.6 turns into 1:00 and not 0:60,
// and a negative time is held at 0:00.
it.each([
  { seconds: -4, length: 'دقيقة واحدة', clock: '0:00' },
  { seconds: 59.6, length: 'دقيقة واحدة', clock: '1:00' },
  { seconds: 90, length: 'دقيقتين', clock: '1:30' },
  { seconds: 163, length: '3 دقائق', clock: '2:43' },
  { seconds: 660, length: '11 دقيقة', clock: '11:00' },
])('$seconds seconds are $length, or $clock', ({ seconds, length, clock }) => {
  expect([walkthroughLength(seconds), walkthroughClock(seconds)]).toEqual([length, clock])
})
