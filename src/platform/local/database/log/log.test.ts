/*
 * Checks the log through whole servers: a test opens a DocumentServer on a home, writes through
 * privileged access, then opens another server on the same home and compares what the two hold.
 * Damage, full disks and rival tabs are brought in by changing the bytes of a file or by wrapping
 * single methods of a home. The mock `onLoss` tells whether a server noticed that something was
 * lost. Servers follow one another on a file, each made idle before the next one opens it.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import fc from 'fast-check'

import type { PrivilegedWriter } from '@/platform/local/database/accessRules'
import { aFillableHome, aSharedHome, aTidiedHome } from '@/platform/local/database/log/testing/fixtures'
import { pathOf } from '@/platform/local/database/paths'
import { privilegedAccess } from '@/platform/local/database/privileged'
import { DocumentServer } from '@/platform/local/database/server'
import { fileHome } from './fileHome'
import { Log } from './log'
import type { LogHome } from './logHome'
import { memoryHome } from './memoryHome'

const root = mkdtempSync(join(tmpdir(), 'log-'))
afterAll(() => rmSync(root, { recursive: true }))

/**
 * A folder of its own for each call, so a test that lists the folder finds only what its own log
 * left there. The log itself is not made yet, which a file home reads as empty.
 */
function aFile() {
  const folder = mkdtempSync(join(root, 'case-'))
  return { folder, file: join(folder, 'log') }
}

async function open(home: LogHome) {
  const onLoss = jest.fn()
  const server = new DocumentServer(home, onLoss)
  await server.complete
  // It may go on to mend the log, and a file bears only one user at a time.
  await server.idle()
  // Worked out anew at each call, so it shows later writes too. Keys are paths, which leaves the
  // order of the documents out of a comparison.
  const contents = () => Object.fromEntries(server.documents.all().map((doc) => [pathOf(doc), doc.data]))
  return { ...privilegedAccess(server), server, onLoss, contents }
}

/** All text that the log holds. */
async function textIn(home: LogHome): Promise<string> {
  // Positions begin above 0, so this asks for all headings.
  const positions = (await home.headingsAfter(0)).map(({ position }) => position)
  return (await home.read(positions)).flat().join('')
}

it('gives back the values that JSON lacks, and text that looks like its own marks', async () => {
  const home = fileHome(aFile().file)
  const first = await open(home)
  // Plain JSON would turn NaN and -Infinity into null and -0 into 0. The text begins with the mark
  // of a heading, has a line break that must not split its line, and ends near half a surrogate
  // pair, which UTF-8 cannot hold unescaped.
  const data = { odd: [Number.NaN, -0, -Infinity], at: { day: new Date(-1) }, text: '#"__value__"\n\ud83d!' }
  await first.transact((documents) => documents.set('notes/a', data))

  const second = await open(home)
  expect(second.contents()).toStrictEqual(first.contents())
  // One millisecond before the epoch is second -1 plus 999 million nanoseconds, as the nanoseconds
  // count forward. `toEqual` ignores classes, so a plain object can stand for the stored time.
  expect(second.contents()['notes/a']).toEqual({ ...data, at: { day: { seconds: -1, nanoseconds: 999e6 } } })
})

it('is written afresh when it holds twice its living documents, and not before', async () => {
  const home = memoryHome()
  const database = await open(home)
  const write = async (count: number, round: number) => {
    await database.transact((documents) => {
      for (let row = 0; row < count; row++) documents.set(`rows/${row}`, { round })
    })
    // The writing afresh follows the batch and is not part of `transact`, so the headings are
    // looked at only when the server is idle.
    await database.server.idle()
    return (await home.headingsAfter(0)).some(({ isTidied }) => isTidied)
  }

  // The same 1500 rows stay alive throughout, while the entries add up to 1500, 1501, 2999 and
  // then 3000. Only the last is twice 1500.
  expect([await write(1500, 1), await write(1, 2), await write(1498, 3), await write(1, 4)]).toEqual([
    false,
    false,
    false,
    true,
  ])
  // With one batch behind the tidied records, the reopening has to join both kinds.
  await write(1, 5)
  expect((await open(home)).contents()).toEqual(database.contents())
})

it('writes only the changed fields of a large document, however often and deep', async () => {
  const home = memoryHome()
  const database = await open(home)
  const change = (edit: (documents: PrivilegedWriter) => void) => database.transact(edit)
  const logo = 'data:image/png;base64,'.padEnd(500_000, 'A')
  await change((documents) => documents.set('meta/app', { logo, next: { sale: 1, quote: 1 }, old: 1 }))
  const before = (await textIn(home)).length

  await change((documents) => documents.update('meta/app', { 'next.sale': 2, old: null }))
  // A `set` names the whole document again, yet only `sale`, `tags` and the missing `old` differ
  // from what is stored.
  await change((documents) => documents.set('meta/app', { logo, next: { sale: 3, quote: 1 }, tags: ['a'] }))
  // Both changes share these 500 characters, against a logo of 500,000.
  expect((await textIn(home)).length - before).toBeLessThan(500)
  expect((await open(home)).contents()).toEqual({
    'meta/app': { logo, next: { sale: 3, quote: 1 }, tags: ['a'] },
  })
})

it.each([{ isTidied: false }, { isTidied: true }])(
  'loses settings with a logo to no single damaged entry (tidied: $isTidied)',
  async ({ isTidied }) => {
    const home = memoryHome()
    const first = await open(home)
    const settings = { logo: 'A'.repeat(50_000), shop: 'محل النور' }
    await first.transact((documents) => documents.set('users/salem/meta/settings', settings))
    if (isTidied) {
      // A second Log on the same home must first read what is there before it can replace it.
      const log = new Log(home)
      await log.readNew()
      await log.tidy('all', first.server.documents)
    }
    const later = await open(home)
    await later.transact((documents) => documents.update('users/salem/meta/settings', { nextNumber: 2 }))

    const entries = (await textIn(home)).trim().split('\n').length
    expect(entries).toBe(3)
    // Each line is damaged in turn and the settings must survive every time, so no line may be the
    // only one that bears them.
    for (let damaged = 0; damaged < entries; damaged++) {
      // Counts lines across all calls of `read` within one opening, and starts again for the next.
      let entry = 0
      const read: LogHome['read'] = async (positions) =>
        (await home.read(positions)).map((lines) =>
          lines?.map((line) => (entry++ === damaged ? '?\n' : line)),
        )
      // The damage exists only in what is read. Without a mend nothing of it reaches the home, and
      // the next round starts from the same whole log.
      const opened = await open({ ...home, read, mend: async () => {} })
      expect(opened.onLoss).toHaveBeenCalled()
      // `nextNumber` is left out, as it may go with the damaged line.
      expect(opened.contents()['users/salem/meta/settings']).toMatchObject(settings)
    }
  },
)

it('keeps a batch of any size whole, in records that a browser can store', async () => {
  const home = memoryHome()
  const database = await open(home)
  // Each letter takes two bytes in UTF-8, so 60 pictures of 300,000 letters make about 36 MB, well
  // over the 16 MB allowed to one record below.
  const picture = 'ش'.repeat(300_000)
  await database.transact((documents) => {
    for (let row = 0; row < 60; row++) documents.set(`pictures/${row}`, { picture: `${row}${picture}` })
  })

  const headings = await home.headingsAfter(0)
  const lines = await home.read(headings.map(({ position }) => position))
  expect(lines.map((record) => Buffer.byteLength(record?.join('') ?? '') < 16e6)).toEqual(
    headings.map(() => true),
  )
  expect(headings.length).toBeGreaterThan(1)
  expect((await open(home)).contents()).toEqual(database.contents())
})

it('writes one batch after the other, though an observer fails while some wait', async () => {
  const home = memoryHome()
  const { server, transact, contents } = await open(home)
  const write = (row: number) =>
    transact((documents) => documents.set(`rows/${row}`, { row })).catch(() => {})
  // Stops itself first, so it fails only once, and asks for another batch from within the notice
  // before it throws.
  const stop = server.observe(() => {
    stop()
    void write(0)
    throw new Error('broken')
  })
  for (let row = 1; row < 40; row++) {
    void write(row)
    // Lets pending promises move one step, so the batches arrive at different stages of the one
    // being written.
    await null
  }
  await server.idle()
  expect((await open(home)).contents()).toEqual(contents())
})

it('moves a large collection aside after many small writes, so that a start reads little first', async () => {
  const home = memoryHome()
  const database = await open(home)
  for (let batch = 0; batch < 2_200; batch++) {
    await database.transact((documents) => {
      documents.set(`sales/${batch}`, { total: batch })
      documents.set(`stock/${batch % 10}`, { left: -batch })
      // Deleted and set again in one batch: if the log mixed up the order, the sale would be
      // missing after a reopening.
      documents.delete(`sales/${batch - 5}`)
      documents.set(`sales/${batch - 5}`, { total: 0 })
      // Batches 1501 to 2199 delete sales 1 to 699. With sale 0, sales 700 to 2199 and the five
      // from -5 to -1, 1506 stay alive beside ten stock documents.
      if (batch > 1_500) documents.delete(`sales/${batch - 1_500}`)
    })
  }
  await database.server.idle()

  const headings = await home.headingsAfter(0)
  expect(new Set(headings.map(({ collection }) => collection))).toEqual(new Set(['sales', undefined]))
  // Far fewer than the 2,200 batches, so the small records must have been drawn together.
  expect(headings.filter(({ collection }) => !collection).length).toBeLessThan(1_000)
  expect((await open(home)).contents()).toEqual(database.contents())
})

it('leaves nothing readable of what was to be forgotten, even if that was cut short', async () => {
  const { folder, file } = aFile()
  const home = fileHome(file)
  const isCutShort = { now: true }
  const database = await open({
    ...home,
    // Only a tidying fails, and before it touches the file. Ordinary batches go through.
    write: (records) =>
      isCutShort.now && records[0]?.isTidied ? Promise.reject(new Error('killed')) : home.write(records),
  })
  await database.transact((documents) => {
    documents.set('accounts/amal', { email: 'amal@example.com' })
    documents.set('accounts/salem', { email: 'salem@example.com' })
  })
  // Named as the file home names its copies, so `dropDamaged` has to find it too.
  writeFileSync(`${file}.damaged-1`, 'amal@example.com')
  const warn = jest.spyOn(console, 'warn').mockImplementation()
  await database.transact((documents) => {
    documents.delete('accounts/amal')
    documents.forgetDeleted()
  })
  await database.server.idle()
  warn.mockRestore()
  const filesWith = (text: string) =>
    readdirSync(folder).filter((name) => readFileSync(join(folder, name), 'utf8').includes(text)).length
  // The log and the copy set aside.
  expect(filesWith('amal')).toBe(2)

  const reopened = await open(home)
  expect(reopened.contents()).toEqual({ 'accounts/salem': { email: 'salem@example.com' } })
  // Finding `salem` once shows that the log can be searched as text, so the 0 for `amal` means
  // something.
  expect([filesWith('amal'), filesWith('salem')]).toEqual([0, 1])
})

it.each([{ before: [1] }, { before: [2] }, { before: [2, 4] }])(
  'opens though another tab writes the log afresh before readings $before',
  async ({ before }) => {
    const home = await aTidiedHome({ sales: 600, stock: 3 }, aSharedHome())
    let readings = 0
    const opened = await open({
      ...home,
      async read(positions) {
        // The headings have been fetched by now, so the other tab removes records that this
        // reading is about to ask for. It uses the plain `home`, and its own readings are not
        // counted.
        if (before.includes(++readings)) {
          const other = await open(home)
          await other.transact((documents) => {
            documents.set('sales/0', { n: 2 })
            documents.delete('stock/1')
            documents.forgetDeleted()
          })
          await other.server.idle()
        }
        return home.read(positions)
      },
    })

    expect(opened.contents()).toEqual((await open(home)).contents())
    expect(opened.contents()).toMatchObject({ 'sales/0': { n: 2 }, 'stock/2': { n: 1 } })
    // Records that went in a tidying must not pass for damaged ones.
    expect(opened.onLoss).not.toHaveBeenCalled()
  },
)

describe('a damaged log', () => {
  const BATCHES = 6

  function write(batch: number, documents: PrivilegedWriter): void {
    documents.set(`sales/${batch}`, { name: 'زيت 😀', total: batch })
    documents.set('stock/oil', { left: 10 - batch })
    // Makes a lost batch visible later: without batch 3, sale 1 is never deleted.
    documents.delete(`sales/${batch - 2}`)
    // Every other entry is large enough to be packed.
    for (let move = 0; move < (batch % 2) * 20; move++) documents.set(`moves/${move}`, { qty: batch * 5000 })
  }

  /** What a log without this batch holds. */
  async function contentsWithout(lost?: number) {
    const database = await open(memoryHome())
    for (let batch = 1; batch <= BATCHES; batch++)
      if (batch !== lost) await database.transact((documents) => write(batch, documents))
    return database.contents()
  }

  /** The bytes of a log, and where each of its batches ends. */
  let bytes: Buffer
  // The leading 0 lets batch n lie between `ends[n - 1]` and `ends[n]`.
  const ends = [0]

  beforeAll(async () => {
    const { file } = aFile()
    const database = await open(fileHome(file))
    for (let batch = 1; batch <= BATCHES; batch++) {
      await database.transact((documents) => write(batch, documents))
      bytes = readFileSync(file)
      ends.push(bytes.length)
    }
  })

  async function expectRecovery(damaged: Buffer, contents: object): Promise<void> {
    const { folder, file } = aFile()
    writeFileSync(file, damaged)
    // A cut exactly at the end of a batch, even at 0, leaves a sound log: no copy and no loss are
    // expected. A flipped bit keeps the length but is no longer found in `bytes`.
    const expectedAside = ends.includes(damaged.length) && bytes.includes(damaged) ? [] : [damaged]

    const database = await open(fileHome(file))
    expect(database.contents()).toEqual(contents)
    expect(database.onLoss).toHaveBeenCalledTimes(expectedAside.length)
    const aside = readdirSync(folder).filter((name) => name.includes('damaged'))
    expect(aside.map((name) => readFileSync(join(folder, name)).equals(damaged))).toEqual(
      expectedAside.map(() => true),
    )

    // The mend must last: a further batch fits behind it, and the next start reports nothing.
    await database.transact((documents) => documents.set('sales/later', {}))
    const reopened = await open(fileHome(file))
    expect(reopened.contents()).toEqual({ ...contents, 'sales/later': {} })
    expect(reopened.onLoss).not.toHaveBeenCalled()
  }

  // The ranges are built inside the test because `bytes` is filled only in `beforeAll`. The fixed
  // example flips the very last byte, the end of the last line.
  it('opens with all but the batch in which a bit has flipped', () =>
    fc.assert(
      fc.asyncProperty(fc.nat(bytes.length - 1), fc.nat(7), async (place, bit) => {
        const flipped = Buffer.from(bytes)
        flipped.writeUInt8(bytes.readUInt8(place) ^ (1 << bit), place)
        const batch = ends.findIndex((end) => end > place)
        // Of all but the first, what stands below a damaged heading can still be read.
        const isInHeading = batch > 1 && place < bytes.indexOf('\n', ends[batch - 1])
        // A flip within a heading costs no batch, so everything is expected. The line break after
        // the heading does not count as part of it, since flipping it runs the heading into the
        // first line.
        return expectRecovery(flipped, await contentsWithout(isInHeading ? undefined : batch))
      }),
      { numRuns: 120, examples: [[bytes.length - 1, 0]] },
    ))

  it('opens with every whole batch before a cut', () =>
    fc.assert(
      fc.asyncProperty(fc.nat(bytes.length), async (cut) => {
        const whole = await open(memoryHome())
        // Past the last batch, Infinity ends the loop. A cut one byte before the end leaves five
        // of the six.
        for (let batch = 1; (ends[batch] ?? Infinity) <= cut; batch++)
          await whole.transact((documents) => write(batch, documents))
        return expectRecovery(bytes.subarray(0, cut), whole.contents())
      }),
      { numRuns: 60, examples: [[bytes.length - 1]] },
    ))

  // Every line that remains is whole in itself, so only the sequence of the headings can show the
  // gap.
  it('notices a record that is missing from the middle', async () =>
    expectRecovery(
      Buffer.concat([bytes.subarray(0, ends[2]), bytes.subarray(ends[3])]),
      await contentsWithout(3),
    ))

  it('takes writes while it cannot be mended', async () => {
    const { file } = aFile()
    writeFileSync(file, bytes.subarray(0, -1))
    // The flag sits on the home itself, so clearing it later makes room for the server already
    // open.
    const home = Object.assign(aFillableHome(fileHome(file)), { isFull: true })
    const warn = jest.spyOn(console, 'warn').mockImplementation()
    const database = await open(home)
    warn.mockRestore()
    const later = () => database.transact((documents) => documents.set('sales/later', {}))

    expect(database.contents()).toEqual(await contentsWithout(BATCHES))
    await expect(later()).rejects.toMatchObject({ code: 'resource-exhausted' })
    home.isFull = false
    await later()
    expect((await open(home)).contents()).toEqual({ ...(await contentsWithout(BATCHES)), 'sales/later': {} })
  })
})

it('keeps every confirmed batch, and no half one, when its process is killed while writing', async () => {
  const { file } = aFile()
  // All rounds share one file, so each writer takes over what a killed one left.
  for (let round = 0; round < 6; round++) {
    const writer = spawn(process.execPath, [
      '--import',
      'tsx',
      join(__dirname, 'testing/endlessWriter.ts'),
      file,
    ])
    let printed = ''
    writer.stdout.on('data', (text) => {
      printed += text
    })
    // Waits for the first confirmed batch, so the time to start up does not use up the delay
    // before the kill.
    await once(writer.stdout, 'data')
    setTimeout(() => writer.kill('SIGKILL'), Math.random() * 150)
    // Unlike `exit`, `close` comes after the output has ended, so `printed` is complete.
    await once(writer, 'close')

    const confirmed = Number(printed.trim().split('\n').at(-1))
    const batches = Object.values((await open(fileHome(file))).contents()).map(({ batch }) => batch)
    expect(batches).toEqual(Array(100).fill(batches[0]))
    // A batch may be stored before its number is printed: after a printed 7, the log may hold 7 or
    // 8.
    expect([confirmed, confirmed + 1]).toContain(batches[0])
  }
})
