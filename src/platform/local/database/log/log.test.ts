import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import fc from 'fast-check'
import { aFillableHome } from '@/platform/local/database/log/testing/fixtures'
import { pathOf } from '@/platform/local/database/paths'
import { privilegedAccess } from '@/platform/local/database/privileged'
import { DocumentServer } from '@/platform/local/database/server'
import { fileHome } from './fileHome'
import { type LogHome, textOf } from './logHome'
import { memoryHome } from './memoryHome'

const root = mkdtempSync(join(tmpdir(), 'log-'))
afterAll(() => rmSync(root, { recursive: true }))

function aFile() {
  const folder = mkdtempSync(join(root, 'case-'))
  return { folder, file: join(folder, 'log') }
}

async function open(home: LogHome) {
  const onDamage = jest.fn()
  const server = new DocumentServer(home, onDamage)
  await server.opened
  // It may go on to tidy the log, and a file bears only one user at a time.
  await server.idle()
  const contents = () => Object.fromEntries(server.documents.all().map((doc) => [pathOf(doc), doc.data]))
  return { ...privilegedAccess(server), server, onDamage, contents }
}

it('gives back the values that JSON lacks, and text that looks like its own marks', async () => {
  const home = fileHome(aFile().file)
  const first = await open(home)
  const data = { odd: [Number.NaN, -0, -Infinity], at: { day: new Date(-1) }, text: '"__value__"\n\ud83d!' }
  await first.transact((documents) => documents.set('notes/a', data))

  const second = await open(home)
  expect(second.contents()).toStrictEqual(first.contents())
  expect(second.contents()['notes/a']).toEqual({ ...data, at: { day: { seconds: -1, nanoseconds: 999e6 } } })
})

it('reads a log that an earlier version wrote, and would write the same bytes', async () => {
  const written = ['b10ac5e9+[["a/b",{"name":"زيت"}]]\n', '9dc65a41+[["a/b",{"name":"سكّر"}]]\n']
  const home = memoryHome()
  const database = await open(home)
  for (const name of ['زيت', 'سكّر']) await database.transact((documents) => documents.set('a/b', { name }))

  expect((await home.readAfter(0)).entries.map(textOf)).toEqual(written)
  expect((await open(home)).contents()).toEqual({ 'a/b': { name: 'سكّر' } })
})

it('is written afresh when it holds twice its living documents, and not before', async () => {
  const home = memoryHome()
  const database = await open(home)
  const write = async (count: number, round: number) => {
    await database.transact((documents) => {
      for (let row = 0; row < count; row++) documents.set(`rows/${row}`, { round })
    })
    await database.server.idle()
    return (await home.readAfter(0)).entries.length
  }

  expect([await write(1500, 1), await write(1, 2), await write(1498, 3), await write(1, 4)]).toEqual([
    1, 2, 3, 2,
  ])
  await write(1, 5)
  expect((await open(home)).contents()).toEqual(database.contents())
})

it('is written afresh, with nothing overwritten, once it has grown by many small entries', async () => {
  const home = memoryHome()
  const database = await open(home)
  for (let row = 0; row < 1200; row++)
    await database.transact((documents) => documents.set(`rows/${row}`, { row }))

  expect((await home.readAfter(0)).entries.length).toBeLessThan(100)
  expect(Object.keys((await open(home)).contents())).toHaveLength(1200)
})

describe('a damaged log', () => {
  /** The bytes of a log, and what it held at the end of each entry. */
  let bytes: Buffer
  const states = [{ end: 0, contents: {} }]

  beforeAll(async () => {
    const { file } = aFile()
    const database = await open(fileHome(file))
    for (let batch = 1; batch <= 6; batch++) {
      await database.transact((documents) => {
        documents.set(`sales/${batch}`, { name: 'زيت 😀', total: batch })
        documents.set('stock/oil', { left: 10 - batch })
        documents.delete(`sales/${batch - 2}`)
        // Every other entry is large enough to be packed.
        for (let move = 0; move < (batch % 2) * 20; move++)
          documents.set(`moves/${move}`, { qty: batch * 5000 })
      })
      bytes = readFileSync(file)
      states.push({ end: bytes.length, contents: database.contents() })
    }
  })

  async function expectRecovery(damaged: Buffer, firstBadByte: number): Promise<void> {
    const { folder, file } = aFile()
    writeFileSync(file, damaged)
    const sound = states.findLast(({ end }) => end <= firstBadByte)
    const expectedAside = damaged.length === sound?.end ? [] : [damaged]

    const database = await open(fileHome(file))
    expect(database.contents()).toEqual(sound?.contents)
    expect(database.onDamage).toHaveBeenCalledTimes(expectedAside.length)
    const aside = readdirSync(folder).filter((name) => name.includes('damaged'))
    expect(aside.map((name) => readFileSync(join(folder, name)).equals(damaged))).toEqual(
      expectedAside.map(() => true),
    )

    await database.transact((documents) => documents.set('sales/later', {}))
    const reopened = await open(fileHome(file))
    expect(reopened.contents()).toEqual({ ...sound?.contents, 'sales/later': {} })
    expect(reopened.onDamage).not.toHaveBeenCalled()
  }

  it('opens with every whole batch before a cut', () =>
    fc.assert(
      fc.asyncProperty(fc.nat(bytes.length), (cut) => expectRecovery(bytes.subarray(0, cut), cut)),
      { numRuns: 60, examples: [[bytes.length - 1]] },
    ))

  it('opens with every batch before a flipped bit', () =>
    fc.assert(
      fc.asyncProperty(fc.nat(bytes.length - 1), fc.nat(7), (place, bit) => {
        const flipped = Buffer.from(bytes)
        flipped.writeUInt8(bytes.readUInt8(place) ^ (1 << bit), place)
        return expectRecovery(flipped, place)
      }),
      { numRuns: 120, examples: [[bytes.length - 1, 0]] },
    ))

  it('notices an entry that is missing from the middle', () => {
    const [from = 0, to] = states.slice(2).map(({ end }) => end)
    return expectRecovery(Buffer.concat([bytes.subarray(0, from), bytes.subarray(to)]), from)
  })

  it('can be read while it cannot be mended, and takes no write that would lie behind the damage', async () => {
    const { file } = aFile()
    writeFileSync(file, bytes.subarray(0, -1))
    const home = Object.assign(aFillableHome(fileHome(file)), { isFull: true })
    const warn = jest.spyOn(console, 'warn').mockImplementation()
    const database = await open(home)
    warn.mockRestore()
    const write = () => database.transact((documents) => documents.set('sales/later', {}))

    expect(database.contents()).toEqual(states.at(-2)?.contents)
    await expect(write()).rejects.toMatchObject({ code: 'resource-exhausted' })
    home.isFull = false
    await write()
    expect((await open(home)).contents()).toHaveProperty(['sales/later'])
  })
})

it('keeps every confirmed batch, and no half one, when its process is killed while writing', async () => {
  const { file } = aFile()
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
    await once(writer.stdout, 'data')
    setTimeout(() => writer.kill('SIGKILL'), Math.random() * 150)
    await once(writer, 'close')

    const confirmed = Number(printed.trim().split('\n').at(-1))
    const batches = Object.values((await open(fileHome(file))).contents()).map(({ batch }) => batch)
    expect(batches).toEqual(Array(100).fill(batches[0]))
    expect([confirmed, confirmed + 1]).toContain(batches[0])
  }
})
