/*
 * Runs planCustomerImport on small inline sheets and compares the planned rows: outcome, matched
 * id, opening balance and issues. The early cases settle how a figure gets its sign and how a row
 * finds its person by phone or name. Later ones pass an `accounts` function, so that what somebody
 * owes in the books can both identify him and decide whether his balance may be replaced. The
 * tests share constant fixtures and no changing state, so their order does not matter.
 */
import { aCustomer } from '@/core/sales/testing/fixtures'
import { type PartyPlanOptions, planCustomerImport } from './customerPlan'

const SALEM = aCustomer({ id: 'salem', name: 'سالم', phone: '0911234567' })
const MUNA = aCustomer({ id: 'muna', name: 'منى', phone: undefined })

const plan = (header: string, rows: readonly string[], options?: PartyPlanOptions) =>
  planCustomerImport(
    [header, ...rows].map((row) => row.split('|')),
    [SALEM, MUNA],
    3,
    options,
  )

// Debit and credit change sign with the party, while a plain balance does not: "(100)" is negative
// for both. With all three columns, a balance of 110 equals 150 - 40 and is taken once. A balance
// of 20 does not, so the difference of 110 is added for a customer (130) and taken off for a
// supplier (-90). One unreadable figure makes the whole balance undefined, even beside a readable
// 40.
it.each([
  { header: 'الاسم|عليه|له', row: 'علي|150|', customer: 150_000, supplier: -150_000 },
  { header: 'الاسم|عليه|له', row: 'علي|150|40', customer: 110_000, supplier: -110_000 },
  { header: 'الاسم|عليه|له', row: 'علي|150 له|', customer: -150_000, supplier: 150_000 },
  { header: 'الاسم|عليه|له', row: 'علي||', customer: 0, supplier: 0 },
  { header: 'الاسم|عليه|له', row: 'علي|كثير|40', customer: undefined, supplier: undefined },
  // What is left of the two stands beside them.
  { header: 'الاسم|مدين|دائن|الرصيد', row: 'علي|150|40|110', customer: 110_000, supplier: -110_000 },
  { header: 'الاسم|مدين|دائن|الرصيد', row: 'علي|150|40|20', customer: 130_000, supplier: -90_000 },
  { header: 'الاسم|الرصيد|نوع الرصيد', row: 'علي|100|له', customer: -100_000, supplier: 100_000 },
  { header: 'الاسم|الرصيد|نوع الرصيد', row: 'علي|100|ربما', customer: 100_000, supplier: 100_000 },
  { header: 'الاسم|الرصيد (د.ل)', row: 'علي|(100)', customer: -100_000, supplier: -100_000 },
  { header: 'الاسم|الهاتف', row: 'علي|', customer: undefined, supplier: undefined },
  // A phone number in the wrong column would stop the whole file when it is written.
  { header: 'الاسم|الرصيد', row: 'علي|218911234567', customer: undefined, supplier: undefined },
])('takes "$row" under "$header" as $customer', ({ header, row, customer, supplier }) => {
  expect(plan(header, [row]).rows[0]?.opening).toBe(customer)
  expect(plan(header, [row], { party: 'supplier' }).rows[0]?.opening).toBe(supplier)
})

it('knows people by phone, and by name unless the phones differ', () => {
  const { rows, ...counts } = plan('الاسم|رقم الهاتف', [
    'سالم علي|+218 91 1234567',
    'سالم|0927654321',
    'سالم|٠٩٢-٧٦٥٤٣٢١',
    'مني|0911111111',
    'خالد|12345',
    '|0911234567',
  ])
  expect(rows).toEqual([
    {
      ...{ line: 2, name: 'سالم علي', phone: '+218 91 1234567', outcome: 'update', existingId: 'salem' },
      issues: [{ level: 'note', text: 'اسمه عندك «سالم»، ويصير كما في الملف' }],
    },
    { line: 3, name: 'سالم', phone: '0927654321', outcome: 'add' },
    {
      line: 4,
      name: 'سالم',
      phone: '092-7654321',
      outcome: 'update',
      issues: [
        { level: 'note', text: 'أرقام عربية حُوّلت إلى 0-9' },
        { level: 'note', text: 'مكرر في الملف، يُدمج مع السطر 3' },
      ],
    },
    { line: 5, name: 'مني', phone: '0911111111', outcome: 'update', existingId: 'muna' },
    expect.objectContaining({ issues: [{ level: 'note', text: 'رقم الهاتف غير مكتمل' }] }),
    expect.objectContaining({ outcome: 'skip', reason: 'بدون اسم' }),
  ])
  expect(counts).toEqual({
    ...{ recognised: true, columns: ['name', 'phone'] },
    ...{ added: 2, updated: 3, skipped: 1, problems: 0 },
  })
})

/**
 * Two people share a phone and two share a name, so neither alone is enough to pick a person.
 */
const ON_ONE_PHONE = [
  aCustomer({ id: 'salem', name: 'سالم محمد', phone: '0911234567' }),
  aCustomer({ id: 'ali', name: 'علي محمد', phone: '0911234567' }),
  aCustomer({ id: 'abd', name: 'عبد السلام', phone: '0920000000' }),
  aCustomer({ id: 'ali-omar', name: 'علي عمر الورفلي', phone: '0940000000' }),
  aCustomer({ id: 'muna', name: 'منى', phone: '0930000000' }),
  aCustomer({ id: 'muna-2', name: 'منى', phone: undefined }),
]

// The phone must be backed by a name that fits, allowing for added or dropped parts, spacing and a
// title. Another first name in front of a known name means a different person, so the son gets no
// id.
it.each([
  { who: 'the second of two brothers', row: 'علي محمد|0911234567', means: 'ali' },
  { who: 'their sister', row: 'هدى محمد|0911234567', means: undefined },
  { who: 'one whose name was completed', row: 'علي محمد عمر|0911234567', means: 'ali' },
  { who: 'one whose name is spaced otherwise', row: 'عبدالسلام الورفلي|0920000000', means: 'abd' },
  { who: 'one who is called by his title', row: 'الحاج عبد السلام|0920000000', means: 'abd' },
  { who: 'one without his father’s name', row: 'علي الورفلي|0940000000', means: 'ali-omar' },
  { who: 'his son', row: 'خالد عبد السلام|0920000000', means: undefined },
  { who: 'a namesake without a phone', row: 'منى|', means: 'muna-2' },
])('takes $who for nobody else', ({ row, means }) => {
  const rows = [['الاسم', 'الهاتف'], row.split('|')]
  expect(planCustomerImport(rows, ON_ONE_PHONE).rows[0]?.existingId).toBe(means)
})

it('asks about a phone that is known under another name, and keeps two such rows apart', () => {
  const rows = ['علي محمد|0911234567|50', 'هدى|0944444444|5', 'عمر|0944444444|7']
  const planned = (onSamePhone?: 'same') =>
    plan('الاسم|الهاتف|عليه', rows, { onSamePhone }).rows.map(({ outcome, existingId, issues }) => [
      ...[outcome, existingId, issues?.[0]?.text],
    ])
  // These two rows share a number that the books lack, so the answer 'same' still leaves them
  // apart.
  const others = [
    ['add', undefined, undefined],
    ['add', undefined, 'رقم الهاتف نفسه لاسم آخر في السطر 3'],
  ]
  expect(planned()).toEqual([
    ['add', undefined, 'رقم الهاتف نفسه عندك باسم «سالم»: يُضاف هذا وحده'],
    ...others,
  ])
  expect(planned('same')).toEqual([['update', 'salem', 'اسمه عندك «سالم»، ويصير كما في الملف'], ...others])
})

const NOOR = aCustomer({ id: 'noor', name: 'بقالة النور', phone: '0913334455' })
const ASKED = { namesakeId: 'noor' }
/**
 * The balance equals the "400" of the rows. With an opening of 0, it is the current balance that
 * identifies him.
 */
const OWING = () => ({ balance: 400_000, opening: 0, hasMoved: true })
/**
 * The invisible isolate characters around the number belong to the expected text, and the
 * comparison fails without them.
 */
const NEW_NUMBER = { level: 'problem', text: 'هاتفه عندك \u20660913334455\u2069، ويصير كما في الملف' }
const ALONE = { issues: [{ level: 'problem', text: 'الاسم نفسه عندك بهاتف آخر: يُضاف هذا وحده' }] }

it.each<{ when: string; rows: string[]; known?: (typeof NOOR)[]; options?: PartyPlanOptions; means: object }>(
  [
    {
      ...{ when: 'he owes the same, and so has a new number', rows: ['بقالة النور|0913334456|400'] },
      options: { accounts: OWING },
      means: { outcome: 'update', existingId: 'noor', phone: '0913334456', ...ASKED, issues: [NEW_NUMBER] },
    },
    {
      ...{
        when: 'he owes the same, but the user says that it is another',
        rows: ['بقالة النور|0913334456|400'],
      },
      options: { accounts: OWING, onSameName: 'another' },
      means: { outcome: 'add', existingId: undefined, ...ASKED, ...ALONE },
    },
    {
      ...{ when: 'the user says that he has a new number', rows: ['بقالة النور|0913334456|300'] },
      options: { onSameName: 'same' },
      means: { outcome: 'update', existingId: 'noor', ...ASKED, issues: [NEW_NUMBER] },
    },
    {
      ...{ when: 'nothing else tells that it is him', rows: ['بقالة النور|0913334456|300'] },
      means: { outcome: 'add', ...ASKED, ...ALONE },
    },
    {
      ...{ when: 'the known one has a row of his own', means: { outcome: 'add', issues: undefined } },
      rows: ['بقالة النور|0913334456|400', 'بقالة النور الجديدة|0913334455|'],
    },
    {
      ...{ when: 'two rows may be his', means: { outcome: 'add', namesakeId: undefined, ...ALONE } },
      rows: ['بقالة النور|0913334456|400', 'بقالة النور|0920000000|'],
    },
    {
      ...{ when: 'two of the books have that name', rows: ['بقالة النور|0913334456|400'] },
      ...{ known: [NOOR, aCustomer({ ...NOOR, id: 'noor-2', phone: '0925556677' })] },
      means: { outcome: 'add', namesakeId: undefined, ...ALONE },
    },
  ],
)('knows a name with another phone where $when', ({ rows, known = [NOOR], options, means }) => {
  const sheet = ['الاسم|الهاتف|عليه', ...rows].map((row) => row.split('|'))
  const [row] = planCustomerImport(sheet, known, 3, options).rows
  // toMatchObject fails on an expected undefined when the key is missing, so the keys that a case
  // may want absent are filled in first.
  expect({ existingId: undefined, namesakeId: undefined, issues: undefined, ...row }).toMatchObject(means)
})

describe('a balance of somebody whom the books know', () => {
  const said = (text: string) => [{ level: 'problem', text }]
  // Leaving out `opening` or `issues` means that undefined is expected: no balance to write, or
  // nothing to say.
  type Case = {
    when: string
    hasMoved: boolean
    cell: string
    of?: 'before'
    opening?: number
    issues?: unknown
  }
  it.each<Case>([
    {
      ...{ when: 'nothing else stands on his account', hasMoved: false, cell: '620', opening: 620_000 },
      issues: [{ level: 'note', text: 'رصيده عندك 500 عليه، ويصير 620 عليه' }],
    },
    { when: 'he has bought, and owes as much', hasMoved: true, cell: '500' },
    {
      ...{ when: 'he has bought, and owes less', hasMoved: true, cell: '620' },
      issues: said('رصيده عندك 500 عليه، وفي الملف 620 عليه: تُرك كما هو'),
    },
    { when: 'he has bought, and the list that opened his account comes again', hasMoved: true, cell: '80' },
    {
      ...{
        when: 'he has bought, and the sheet tells an old debt',
        hasMoved: true,
        cell: '620',
        of: 'before',
      },
      ...{ opening: 620_000, issues: [{ level: 'note', text: 'رصيده عندك 500 عليه، ويصير 1,040 عليه' }] },
    },
    {
      ...{ when: 'the sheet says that he owes nothing', hasMoved: false, cell: '0' },
      issues: said('رصيده عندك 500 عليه، وفي الملف 0: تُرك كما هو'),
    },
    { when: 'the sheet says nothing', hasMoved: true, cell: '', opening: 0 },
  ])('is $opening where $when', ({ hasMoved, cell, of: balancesOf, opening, issues }) => {
    // An account that has moved opened with 80 and now stands at 500. With 'before', the stated
    // 620 replaces the 80 and the later 420 stays, which gives 1,040. Without it, a stated 500 or
    // 80 is recognised and changes nothing.
    const accounts = () => ({ balance: 500_000, opening: hasMoved ? 80_000 : 500_000, hasMoved })
    const [row] = plan('الاسم|الرصيد', [`سالم|${cell}`], { accounts, balancesOf }).rows
    expect([row?.outcome, row?.opening, row?.issues]).toEqual(['update', opening, issues])
  })

  // 500 is the current balance and 80 the opening one; either confirms the holder of the phone
  // despite the other name. 70 is neither, so no id is given.
  it.each(['500', '80', '70'])('tells whose phone it is, when the name is another and he owes %s', (cell) => {
    const accounts = () => ({ balance: 500_000, opening: 80_000, hasMoved: true })
    const { rows } = plan('الاسم|الهاتف|عليه', [`أبو خالد|0911234567|${cell}`], { accounts })
    expect(rows[0]?.existingId).toBe(cell === '70' ? undefined : 'salem')
  })

  it('is not written either where only balances are taken', () => {
    const accounts = () => ({ balance: 500_000, opening: 0, hasMoved: true })
    const { rows } = plan('الاسم|الرصيد', ['سالم|620'], { accounts, balancesOnly: true })
    expect(rows).toMatchObject([{ outcome: 'skip', reason: 'موجود من قبل، تُرك كما هو', issues: [{}] }])
    // The stated 620 must not survive on the skipped row, where it would read as a balance to
    // write.
    expect(rows[0]).not.toHaveProperty('opening')
  })
})

it.each([false, true])(
  'keeps a balance that is finer than a sheet writes it, balances only: %s',
  (balancesOnly) => {
    // This is 12.345, which a sheet with two decimals writes as 12.35. The plan must return the
    // stored figure, as taking the sheet's would turn it into 12_350.
    const accounts = () => ({ balance: 12_345, opening: 12_345, hasMoved: false })
    const sheet = [
      ['الاسم', 'عليه'],
      ['سالم', '12.35'],
    ]
    const { rows } = planCustomerImport(sheet, [SALEM], 2, { accounts, balancesOnly })
    expect(rows).toMatchObject([{ outcome: 'update', opening: 12_345 }])
  },
)

// The first row is a total by its name alone, and its 5 stays out of the running sum. The next two
// give 5 + 7 = 12, so the fourth row, with 12, is their total. The last has a similar name, but
// its 9 is not 12, so it is added.
it('does not take the sum under a list for somebody who owes it', () => {
  const rows = ['الإجمالي :|5', 'المجموع للتجارة|5', 'علي|7', 'إجمالي الديون|12', 'إجمالي ليبيا للتجارة|9']
  const planned = plan('الاسم|عليه', rows).rows
  expect(planned.map(({ outcome, reason }) => reason ?? outcome)).toEqual([
    ...['سطر مجموع', 'add', 'add', 'سطر مجموع', 'add'],
  ])
})

/** Each of them owes what he owed before, whatever the list looks like. */
describe('a list of people whom the books know', () => {
  const debts = new Map([
    ['father', 100_000],
    ['son', 30_000],
    ['one', 10_000],
    ['other', 20_000],
  ])
  // Father and son share a phone, and the son's name begins with his father's. The last two share
  // a name and differ in phone, so without phones only their debts of 10 and 20 tell them apart.
  const known = [
    aCustomer({ id: 'father', name: 'علي', phone: '0911234567' }),
    aCustomer({ id: 'son', name: 'علي سالم', phone: '0911234567' }),
    aCustomer({ id: 'one', name: 'محمد عبد الله', phone: '0922222222' }),
    aCustomer({ id: 'other', name: 'محمد عبد الله', phone: '0933333333' }),
  ]
  const accounts = (id: string) => {
    const balance = debts.get(id) ?? 0
    return { balance, opening: balance, hasMoved: false }
  }
  const meant = (people: typeof known, sheet: readonly string[]) => {
    const rows = sheet.map((row) => row.split('|'))
    return planCustomerImport(rows, people, 3, { accounts }).rows.map((row) => row.existingId ?? row.outcome)
  }

  it('finds them without their phones by what they owe, however a name is spaced', () => {
    expect(meant(known, ['الاسم|عليه', 'محمد عبد الله|20', 'محمد عبد الله|10'])).toEqual(['other', 'one'])
    expect(meant(known.slice(3), ['الاسم|عليه', 'محمد عبدالله|20'])).toEqual(['other'])
  })

  it.each([
    { when: 'both are known', people: known, means: ['son', 'father'] },
    { when: 'only the father is', people: known.slice(0, 1), means: ['add', 'father'] },
    { when: 'neither is', people: [], means: ['add', 'add'] },
  ])('takes a son for nobody else than himself where $when', ({ people, means }) => {
    // The son's row stands first, so matching row by row without looking ahead could give him his
    // father's account before the father's own row is reached.
    expect(meant(people, ['الاسم|الهاتف|عليه', 'علي سالم|0911234567|30', 'علي|0911234567|100'])).toEqual(
      means,
    )
  })
})

it('asks about another name on the same phone also where he owes the same', () => {
  // The balance matches the stated 50, which is enough to choose Salem by default. The question
  // stays open all the same: the holder's id is on the row, and the changed name is a problem
  // rather than a note.
  const accounts = () => ({ balance: 50_000, opening: 50_000, hasMoved: false })
  const rows = ['أبو خالد|0911234567|50']
  const [himself, another] = ([undefined, 'another'] as const).map(
    (onSamePhone) => plan('الاسم|الهاتف|عليه', rows, { accounts, onSamePhone }).rows[0],
  )
  expect(himself).toMatchObject({
    ...{ outcome: 'update', existingId: 'salem', phoneHolderId: 'salem' },
    issues: [{ level: 'problem', text: 'اسمه عندك «سالم»، ويصير كما في الملف' }],
  })
  expect(another).toMatchObject({ outcome: 'add', phoneHolderId: 'salem', issues: [{ level: 'problem' }] })
})

it('finds somebody by his name where a spreadsheet has spoiled his phone', () => {
  const { rows } = plan('الاسم|الهاتف', ['سالم|2.18911E+11', 'سالم|0911234567 / 0921234567'])
  expect(rows).toMatchObject([
    {
      existingId: 'salem',
      issues: [{ level: 'problem', text: 'رقم الهاتف غير مفهوم («2.18911E+11»)، تُرك كما هو' }],
    },
    { existingId: 'salem', phone2: '0921234567' },
  ])
  // The unreadable text must not come through as a phone, or an update would write it over the
  // good number.
  expect(rows[0]).not.toHaveProperty('phone')
})

it('says which of two balances of one name is lost', () => {
  const rows = ['علي|250', 'علي|', 'علي|100', 'سالم|7', 'سالم|5'].map((row) => row.split('|'))
  const planned = planCustomerImport([['الاسم', 'عليه'], ...rows], [SALEM], 3, { lines: [2, 3, 5, 6, 7, 8] })
  expect(planned.rows.map(({ line, issues }) => [line, issues?.[0]?.text])).toEqual([
    [3, undefined],
    [5, 'مكرر في الملف، يُدمج مع السطر 3'],
    [6, 'الرصيد: يبقى 100 من هذا السطر، ولا يُجمع معه 250 من سطر سابق'],
    [7, undefined],
    [8, 'الرصيد: يبقى 5 من هذا السطر، ولا يُجمع معه 7 من سطر سابق'],
  ])
})

it('takes nothing but balances where they are all that is asked for', () => {
  // balancesOnly outranks onExisting: with 'skip' alone, Salem would be passed over and his 5
  // lost.
  const options = { balancesOnly: true, onExisting: 'skip' } as const
  const { rows } = plan('الاسم|ملاحظة|عليه', ['سالم|من الدفتر|5', 'منى||', 'خالد||كثير'], options)
  expect(rows).toEqual([
    { line: 2, name: 'سالم', opening: 5_000, outcome: 'update', existingId: 'salem' },
    expect.objectContaining({ outcome: 'skip', reason: 'بدون رصيد' }),
    expect.objectContaining({ outcome: 'skip', reason: 'الرصيد غير مفهوم' }),
  ])
})

it('leaves people as they are where that is asked for, and knows no sheet without names', () => {
  expect(plan('الاسم', ['سالم'], { onExisting: 'skip' }).rows[0]?.reason).toBe('موجود من قبل، تُرك كما هو')
  expect(plan('الهاتف', ['091'])).toMatchObject({ recognised: false, columns: ['phone'], rows: [] })
  expect(planCustomerImport([], [])).toMatchObject({ recognised: false, columns: [] })
})
