/*
 * Follows a backup through its stages: text written in pieces, bytes split into members again, the
 * check before a restore, and the filling in of old records. A last test covers what a restore
 * would delete. Everything runs in memory, with texts turned into bytes and cut at chosen sizes,
 * so the reader has to carry its state from one piece to the next.
 */
import fc from 'fast-check'

import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { mergeSettings } from '@/core/settings/settings'
import { BACKUP_VERSION, type BackupHead, backupText, restoreLosses } from './backupFile'
import { checkedBackup } from './checkBackup'
import { createUpgrade } from './fromOldFiles'
import { jsonMembers, NotAnObject } from './jsonMembers'

const AT = '2026-05-01T08:00:00.000Z'

/**
 * The least that passes the check: the four members of the head and the two lists that must be
 * there. The refusal cases spread it and spoil parts of it.
 */
const file = { app: 'sabrel', version: 1, exportedAt: AT, settings: {}, invoices: [], payments: [] }

/** The bytes of a text, so many at a time. */
function* bytesOf(text: string, size = 1_000_000) {
  // Sizes count bytes, not characters, so a cut can fall inside an Arabic letter, which takes two
  // bytes.
  const bytes = new TextEncoder().encode(text)
  for (let at = 0; at < bytes.length; at += size) yield bytes.subarray(at, at + size)
}

async function parsed(text: string, size?: number) {
  const found = new Map<string, unknown>()
  for await (const member of jsonMembers(bytesOf(text, size))) {
    const { name } = member
    const before = (found.get(name) as unknown[]) ?? []
    // A long list comes in several parts, joined here in order. An empty list comes as one part
    // without items, which still sets its key.
    found.set(name, 'items' in member ? [...before, ...member.items] : member.value)
  }
  return Object.fromEntries(found)
}

describe('jsonMembers', () => {
  // Arrays are also offered on their own, because the reader treats a list directly under the
  // object differently from other values.
  const object = fc.dictionary(
    fc.string({ unit: 'binary' }),
    fc.oneof(fc.jsonValue(), fc.array(fc.jsonValue())),
    { noNullPrototype: true },
  )

  it('reads any object as a parser does, wherever its bytes are cut', () =>
    fc.assert(
      fc.asyncProperty(
        object,
        fc.integer({ min: 1, max: 40 }),
        fc.constantFrom(0, 2),
        async (value, size, indent) => {
          const text = JSON.stringify(value, null, indent)
          // The byte order mark takes three bytes and is looked for in the first piece alone, so
          // no piece may be smaller than 3.
          expect(await parsed(`\ufeff${text}\n`, Math.max(size, 3))).toEqual(JSON.parse(text))
        },
      ),
    ))

  it.each([
    '',
    'ملاحظات',
    '[]',
    '{"a":[1,]}',
    '{"a":[,1]}',
    '{"a":[1 2]}',
    '{"a":[1}',
    '{"a":[1] 2}',
    '{"a":[1][2]}',
    '{"a":1,}',
    '{,"a":1}',
    '{"a":1}}',
    '{"a":[1]',
    '{"a":"\n"}',
  ])('refuses %j, as a parser does', async (text) => {
    // An empty list is valid JSON but no object, so the parser accepts what the reader must
    // refuse.
    if (text !== '[]') expect(() => JSON.parse(text)).toThrow()
    for (const size of [1, 100]) await expect(parsed(text, size)).rejects.toThrow(NotAnObject)
  })
})

it('writes the text that a file in one piece would have', async () => {
  const head: BackupHead = {
    app: 'sabrel',
    version: BACKUP_VERSION,
    exportedAt: AT,
    settings: mergeSettings(),
  }
  // The line break inside the name is escaped by JSON, so only the breaks that indenting adds may
  // be moved deeper.
  const [first, second, third] = ['a', 'b', 'c'].map((id) => anInvoice({ id, customerName: 'سطر\nوسطر' }))
  // Three parts of invoices, the last one empty, must become one list. Empty payments are still
  // written, and catalog appears under the key products.
  const lists = [
    { name: 'invoices', records: [first, second] },
    { name: 'invoices', records: [third] },
    { name: 'invoices', records: [] },
    { name: 'payments', records: [] },
    { name: 'catalog', records: [] },
    { name: 'customers', records: [aCustomer()] },
  ] as never
  const whole = {
    ...head,
    invoices: [first, second, third],
    payments: [],
    products: [],
    customers: [aCustomer()],
  }
  for (const indent of [0, 2]) {
    let text = ''
    for await (const piece of backupText(head, lists, indent)) text += piece
    expect(text).toBe(JSON.stringify(whole, null, indent))
  }
})

describe('checkedBackup', () => {
  // JSON.stringify drops members that are undefined, which is how the cases below leave out
  // invoices, settings or an id.
  const check = (value: object | string) =>
    checkedBackup(jsonMembers(bytesOf(typeof value === 'string' ? value : JSON.stringify(value))))

  it('takes a file that has only what the first ones had', async () => {
    // The list news belongs to no known collection and is passed over without a refusal.
    const { summary } = await check({ ...file, invoices: [{ id: 'a', items: [] }], news: [1] })
    expect(summary).toMatchObject({ version: 1, exportedAt: AT, invoices: 1, products: 0 })
    // Each known collection has a count, 0 where the file lacks it, so this number changes
    // whenever a collection is added.
    expect(Object.keys(summary.carries)).toHaveLength(69)
  })

  // The head is judged before the lists, so a wrong app is reported ahead of invoices that are no
  // list. Places count from 0: payments.1 is the second payment.
  it.each([
    ['text', 'salam', 'هذا ليس ملف نسخة احتياطية (تعذّرت قراءته).'],
    [
      'a newer file',
      { ...file, version: BACKUP_VERSION + 1 },
      'هذا الملف من إصدار أحدث من التطبيق. حدّث التطبيق ثم حاول مجددًا.',
    ],
    [
      'another app, first of all',
      { ...file, app: 'x', invoices: 1 },
      'الملف غير صالح أو من تطبيق آخر (app).',
    ],
    ['no invoices', { ...file, invoices: undefined }, 'الملف غير صالح أو من تطبيق آخر (invoices).'],
    ['no settings', { ...file, settings: undefined }, 'الملف غير صالح أو من تطبيق آخر (settings).'],
    [
      'settings that no page could read',
      { ...file, settings: { decimals: '3' } },
      'الملف غير صالح أو من تطبيق آخر (settings.decimals).',
    ],
    ['a map in place of a list', { ...file, routes: {} }, 'الملف غير صالح أو من تطبيق آخر (routes).'],
    [
      'a record that is none',
      { ...file, payments: [{ id: 'a' }, null] },
      'الملف غير صالح أو من تطبيق آخر (payments.1).',
    ],
    [
      'a sale without its lines, at which every total would stop',
      {
        ...file,
        invoices: [
          { id: 'a', items: [] },
          { id: 'b', items: [null] },
        ],
      },
      'الملف غير صالح أو من تطبيق آخر (invoices.1.items).',
    ],
    ...['', 'a/b', '.', '..', '__x__', 7, undefined].map(
      (id) =>
        [
          `the id ${id}`,
          { ...file, expenses: [{ id }] },
          'الملف غير صالح أو من تطبيق آخر (expenses.0.id).',
        ] as const,
    ),
  ] as const)('refuses %s', async (_what, value, sentence) => {
    await expect(check(value)).rejects.toThrow(sentence)
  })
})

describe('createUpgrade', () => {
  it('fills in what old records lack, and leaves all else', () => {
    const { record } = createUpgrade(true, AT)
    const legacy = { name: 'زيت', lastPrice: 2_500, usageCount: 4, lastUsedAt: AT }
    // The old product has no id, so a new one is made that can't be known beforehand. Its last
    // price of 2,500 becomes the sale price.
    expect(record('catalog', legacy)).toEqual({
      id: expect.any(String),
      name: 'زيت',
      costPrice: 0,
      salePrice: 2_500,
      stock: 0,
      trackStock: false,
      usageCount: 4,
      lastUsedAt: AT,
    })
    expect(record('payments', { id: 'p' })).toEqual({ id: 'p', method: 'cash' })
    // Defaults give way to what a line already has: a cost of 5 stays, and only the line without
    // one gets 0.
    expect(
      record('invoices', { id: 'i', customerName: 'علي', items: [{ qty: 1 }, { costAtSale: 5 }] }),
    ).toEqual({
      id: 'i',
      customerName: 'علي',
      type: 'sale',
      items: [{ qty: 1, costAtSale: 0 }, { costAtSale: 5 }],
    })
  })

  it('makes the customers whom the invoices name, where the file has none', () => {
    const { record, customers } = createUpgrade(false, AT)
    // Once trimmed, three of these names are the same customer. The second invoice supplies his
    // phone, and 0922 comes too late to replace it. The blank name makes nobody, so that invoice
    // keeps the customerId it came with.
    const named = [
      { customerName: ' علي ' },
      { customerName: 'علي', customerPhone: '0911' },
      { customerName: ' ', customerId: 'kept' },
      { customerName: 'علي', customerPhone: '0922' },
      { customerName: 'سالم' },
    ].map((invoice, at) => record('invoices', { id: `${at}`, ...invoice }))

    const [ali, salem] = customers()
    expect(customers()).toEqual([
      { id: ali?.id, name: 'علي', createdAt: AT, phone: '0911' },
      { id: salem?.id, name: 'سالم', createdAt: AT },
    ])
    expect(named.map((invoice) => 'customerId' in invoice && invoice.customerId)).toEqual([
      ali?.id,
      ali?.id,
      'kept',
      ali?.id,
      salem?.id,
    ])
  })
})

it('names what a restore would delete for good, the most first', () => {
  // Suppliers would shrink from 12 to 3 but are not named, since only collections of which the
  // file has none count as lost. Invoices have no rows to lose.
  expect(restoreLosses({ catalog: 0, suppliers: 3 }, { catalog: 5, suppliers: 12, invoices: 0 })).toEqual([
    { collection: 'catalog', label: 'صنف', rows: 5 },
  ])
  expect(restoreLosses({}, { entries: 4, payments: 9 }).map(({ label }) => label)).toEqual([
    'دفعة',
    'قيد على حساب',
  ])
})
