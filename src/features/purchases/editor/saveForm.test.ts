/*
 * Drives the purchase form through its check and its save, then reads the books back. Most tests
 * open a fresh test business, put goods there by product, count or number, save a form and compare
 * the bill, stock, cost and devices in the store. Stored money is in thousandths, so a typed cost
 * of '1' is read back as 1_000. State lives in that one store, so the order of awaited steps
 * within a test is part of what it tests: what is registered, counted or sold before the bill
 * decides whether the bill's goods are added or were there already.
 */
import { deleteProducts } from '@/books/catalogue/deleteProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { saveCount } from '@/books/stock/adjustments'
import { writeOffId } from '@/books/stock/deletedGoods'
import { receiveUnits } from '@/books/stock/serialUnits'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { nextMoment } from '@/books/testing/nextMoment'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { aShift } from '@/core/money/testing/fixtures'
import { saleLineKey } from '@/core/sales/returns'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { soldUnitOf } from '@/core/stock/serials'
import { aProduct, aPurchase, aPurchaseItem, aSerialUnit } from '@/core/stock/testing/fixtures'
import { unitStatesIn, unitsInStock } from '@/core/stock/unitStates'
import { addDays, isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { lineOf } from './addingLines'
import { paidCorrectionOf, paymentChangeOf, withTender } from './formFigures'
import { formOf, type PurchaseForm } from './purchaseForm'
import { blankLine, type PurchaseFormLine } from './purchaseLine'
import { formProblem, isComplete, saveForm } from './saveForm'
import { aForm, aFormLine } from './testing/fixtures'

/**
 * Counts on through the whole run, so that the same number typed on two lines still gets two keys.
 * itemOf stores the keys of filled entries as unitIds, and equal keys would make two typed devices
 * look like one.
 */
let rows = 0
const serials = (...typed: string[]) =>
  typed.map((serial) => ({ key: `key-${serial}-${++rows}`, serial, serial2: '', note: '' }))

const save = (fields: Partial<PurchaseForm> = {}) => saveForm(aForm(fields))

/**
 * The first product carries a merged id, so a line that still names 'duplicate' is found through
 * mergedInto in productOn. All three begin at stock 0, which makes later stock figures the work of
 * the bills alone.
 */
const catalog = [
  aProduct({ stock: 0, mergedIds: ['duplicate'] }),
  aProduct({ id: 'phone', name: 'هاتف', serialized: true, stock: 0 }),
  aProduct({ id: 'tablet', name: 'لوحي', serialized: true, stock: 0 }),
]

// A problem of null means that the form may be saved. The two rows with 'gone' differ in `saved`
// alone: isOfDeleted lets a line pass whose stored line names the same product, and objects to one
// that was chosen anew.
it.each([
  {
    of: 'a bill in lira without a rate',
    form: { currency: 'TRY' },
    problem: 'اكتب سعر الصرف الذي اشتريت به.',
  },
  {
    of: 'a cost without goods',
    form: { lines: [{ ...blankLine(), cost: '5' }] },
    problem: 'اختر الصنف الذي كتبت سعره.',
  },
  {
    of: 'nothing',
    form: { lines: [blankLine(), aFormLine({ qty: '0' })] },
    problem: 'أضف صنفًا واحدًا على الأقل.',
  },
  {
    of: 'goods without a cost',
    form: { lines: [aFormLine({ cost: '' })] },
    problem: 'اكتب سعر شراء «أرز»، أو 0 إن وصلك بلا ثمن. وإن لم تعرفه بعد فاكتب 0، وصحّحه هنا حين تعرفه.',
  },
  {
    of: 'a barcode that was read into what was paid',
    form: { supplier: { id: 'supplier', name: 'شركة' }, paid: '6291041500213' },
    problem: 'المدفوع أكبر من أن يُكتب. الحد الأقصى 999,999,999.',
  },
  {
    of: 'a line of no quantity, which lacks its cost and is left out',
    form: { lines: [aFormLine(), aFormLine({ key: 'none', qty: '0', cost: '' })] },
    problem: null,
  },
  {
    of: 'goods whose product was deleted after they were chosen',
    form: { lines: [aFormLine({ productId: 'gone', name: 'زيت' })] },
    problem: 'حُذف «زيت» من أصنافك بعد أن اخترته. اختر غيره، أو اضغط الزر الذي تحته.',
  },
  {
    of: 'an old bill with a product that was deleted since',
    form: { lines: [aFormLine({ productId: 'gone', saved: aPurchaseItem({ productId: 'gone' }) })] },
    problem: null,
  },
  {
    of: 'goods whose product was merged into another after they were chosen',
    form: { lines: [aFormLine({ productId: 'duplicate' })] },
    problem: null,
  },
  { of: 'goods that came free', form: { lines: [aFormLine({ cost: '0' })] }, problem: null },
  {
    of: 'a device whose second number alone was typed',
    form: {
      lines: [
        aFormLine({
          productId: 'phone',
          name: 'هاتف',
          serials: [{ key: 'k', serial: '', serial2: 'SN2', note: '' }],
        }),
      ],
    },
    problem: 'اكتب الرقم الأول لكل جهاز من «هاتف».',
  },
])('judges $of', ({ form, problem }) => {
  expect(formProblem(aForm(form), { catalog, settings: { businessType: 'electronics' } })).toBe(problem)
})

// The day is asked of a new line and not of a stored one, as an old bill could otherwise not be
// edited without inventing a day.
it('asks for the expiry day where the business follows them, and not of what was stored without one', () => {
  const books = { catalog, settings: { businessType: 'pharmacy' } }
  // The key belongs to the editor and is dropped, while the texts for quantity and cost are
  // replaced by numbers, as a stored line holds them.
  const { key, ...saved } = { ...aFormLine(), qty: 1, unitCost: 1_000, landedUnitCost: 1_000 }
  expect(formProblem(aForm(), books)).toBe('اختر تاريخ انتهاء «أرز».')
  expect(formProblem(aForm({ lines: [aFormLine({ expiresAt: '2030-01-01' })] }), books)).toBeNull()
  expect(formProblem(aForm({ lines: [aFormLine({ saved })] }), books)).toBeNull()
})

it('takes his word that goods never expire, until a later bill gives them a day', async () => {
  await openTestBusiness({ settings: { businessType: 'pharmacy' }, catalog })
  // Reads the books at each call, so that the same unsaved form is judged by the bills saved up to
  // then.
  const next = () => formProblem(aForm({ id: 'next' }), getData())
  const asked = 'اختر تاريخ انتهاء «أرز».'
  expect(next()).toBe(asked)
  await save({ lines: [aFormLine({ neverExpires: true })] })
  expect(next()).toBeNull()
  // This bill says neither a day nor that the goods keep, so keepsForGood passes over it and the
  // word of the earlier bill still holds.
  await save({ id: 'silent', date: '2024-05-08' })
  expect(next()).toBeNull()
  // A line with a day counts as a statement too, and the latest one wins: `!said.expiresAt` is now
  // false, so the day is asked again.
  await save({ id: 'dated', date: '2024-05-09', lines: [aFormLine({ expiresAt: '2030-01-01' })] })
  expect(next()).toBe(asked)
})

// The line has neither a day nor a word that it keeps, and passes because its product is
// serialized.
it('asks for no expiry day of a numbered device', () => {
  const settings = { businessType: 'grocery', modules: ['serials'] }
  const lines = [aFormLine({ productId: 'phone', name: 'هاتف' })]
  expect(formProblem(aForm({ lines }), { catalog, settings })).toBeNull()
})

// Being complete is stricter than being fit to save. A row begun with a blank number holds the
// next line back, yet the last expectation lets the bill be saved in all three cases.
it.each([
  { typed: [], isNext: true },
  { typed: ['SN01'], isNext: true },
  { typed: ['SN01', ' '], isNext: false },
])('begins the next line after the numbers $typed: $isNext', ({ typed, isNext }) => {
  const line = aFormLine({ productId: 'phone', name: 'هاتف', serials: serials(...typed) })
  const books = { catalog, settings: { businessType: 'electronics' } }
  expect(isComplete(line, books)).toBe(isNext)
  expect(formProblem(aForm({ lines: [line] }), books)).toBeNull()
})

describe('saving', () => {
  // Each test here starts from the same three products and no bill, so whole tables can be
  // compared without regard to the tests before.
  beforeEach(() => openTestBusiness({ settings: { businessType: 'electronics' }, catalog }))

  it('writes the bill with its new supplier, its new product and its devices, once', async () => {
    const form = aForm({
      supplier: { id: 'new', name: 'شركة إزمير', isNew: true },
      lines: [
        aFormLine({
          key: 'phones',
          productId: 'phone',
          name: 'هاتف',
          qty: '2',
          serials: serials('SN01', 'SN02', ' '),
        }),
        aFormLine({
          key: 'cover',
          productId: undefined,
          name: 'غطاء',
          qty: '12',
          toCatalogue: true,
          salePrice: '2.5',
        }),
      ],
    })
    // The same form object is saved twice, as by a double press. Its ids and keys are the same
    // both times, so the second save has to meet the rows of the first instead of adding to them.
    await saveForm(form)
    await saveForm(form)
    // Arrays are matched by length as well, so a second bill or a third device would fail here.
    // The goods are 2 phones and 12 covers at 1_000 each, 14_000 in all, and the blank third
    // number makes no device.
    expect(getData()).toMatchObject({
      purchases: [{ id: 'bill', supplierName: 'شركة إزمير', paid: 0, goodsTotal: 14_000 }],
      suppliers: [{ id: 'new' }],
      serialUnits: [{ serial: 'SN01', purchaseId: 'bill' }, { serial: 'SN02' }],
    })
    // The new product takes the key of its line as its id, which is how a repeated save finds it
    // again.
    expect(storedRow('catalog', 'cover')).toMatchObject({
      name: 'غطاء',
      stock: 12,
      costPrice: 1_000,
      salePrice: 2_500,
    })
  })

  it('leaves no product behind when it is refused, and makes one when it is saved after all', async () => {
    // The form's usual date falls within the closed days, so the first save is refused and the one
    // dated a day after the closing goes through.
    await seed({ settings: { ...DEFAULT_SETTINGS, booksClosedThrough: '2024-05-31' } })
    const typed = { productId: undefined, toCatalogue: true }
    const lines = [
      aFormLine({ ...typed, key: 'cover', name: 'غطاء' }),
      aFormLine({ ...typed, key: 'none', name: 'لا شيء', qty: '0' }),
    ]
    await expect(save({ lines })).rejects.toThrow('مقفلة')
    // The product is made from the bill's line, so a refusal has to leave the catalogue as long as
    // it was, or each further attempt could add another.
    expect(getData().catalog).toHaveLength(catalog.length)
    await save({ lines, date: '2024-06-01' })
    // One product more and not two: the line with a quantity of 0 is left out, and its name does
    // not enter the catalogue.
    expect(getData().catalog).toHaveLength(catalog.length + 1)
    expect(storedRow('catalog', 'cover')).toMatchObject({ stock: 1, costPrice: 1_000 })
  })

  // The line would make a product of its own, with its key 'typed' as the id. As the name exists
  // by now, the 6 pieces go to 'made', which takes the cost of 10_000 and keeps its sale price,
  // since the line states none.
  it('brings new goods into the product that was made by their name while the bill lay unfinished', async () => {
    await saveProduct({ id: 'made', name: 'صاج', salePrice: 25_000, trackStock: true })
    const typed = { productId: undefined, toCatalogue: true, name: 'صاج' }
    await save({ lines: [aFormLine({ ...typed, key: 'typed', qty: '6', cost: '10' })] })
    const made = { id: 'made', stock: 6, costPrice: 10_000, salePrice: 25_000 }
    expect(getData().catalog?.filter(({ name }) => name === 'صاج')).toMatchObject([made])
  })

  it('makes one product of the lines that name it, as of goods that spoil on two days', async () => {
    await seed({ settings: { modules: ['batches'] } })
    const typed = { productId: undefined, toCatalogue: true, name: 'بنادول' }
    // Three lines with one name: one is empty, and one has a space before the name that must not
    // make it another product. The sale price stands on the last line alone and still has to reach
    // the product.
    const lines = [
      aFormLine({ ...typed, key: 'none', qty: '0' }),
      aFormLine({ ...typed, key: 'soon', qty: '10', expiresAt: '2030-01-01' }),
      aFormLine({
        ...typed,
        key: 'late',
        qty: '20',
        expiresAt: '2031-01-01',
        name: ' بنادول',
        salePrice: '3',
      }),
    ]
    await save({ lines })
    // 10 and 20 pieces add up to 30 on one product, which shows the earlier of the two days.
    expect(getData().catalog?.filter(({ name }) => name === 'بنادول')).toMatchObject([
      { stock: 30, salePrice: 3_000, expiresAt: '2030-01-01' },
    ])
    // One batch for each day; the line without a quantity leaves none.
    expect(getData().batches).toHaveLength(2)
  })

  it.each<{ of: string; form: Partial<PurchaseForm>; drawerOf?: string }>([
    { of: 'goods that he paid for', form: {}, drawerOf: 'khaled' },
    {
      of: 'the carriage alone',
      form: {
        supplier: { id: 'new', name: 'شركة إزمير', isNew: true },
        extras: [{ key: 'k', label: 'نقل', amount: '5', inHome: true }],
      },
      drawerOf: 'khaled',
    },
    { of: 'goods that are owed', form: { supplier: { id: 'new', name: 'شركة إزمير', isNew: true } } },
    { of: 'goods that the bank paid for', form: { method: 'bank' } },
    { of: 'goods that he wrote up after its close', form: { drawerOf: 'ali' } },
  ])('takes from a cashier’s open drawer the cash of $of', async ({ form, drawerOf }) => {
    const closedAt = '2024-05-07T09:00:00.000Z'
    // One cashier has an open shift, the other one that was closed. Cash can be taken from the
    // first drawer alone, whoever the form names.
    const shifts = [aShift({ openedBy: 'khaled' }), aShift({ id: 'closed', openedBy: 'ali', closedAt })]
    await seed({ shifts })
    // The case is spread last, so its own drawerOf replaces the default in the row about the
    // closed shift.
    await save({ drawerOf: 'khaled', ...form })
    // Without this line a save that wrote no bill would pass the rows that expect no drawer.
    expect(getData().purchases).toMatchObject([{ id: 'bill' }])
    expect(getData().purchases?.[0]?.drawerOf).toBe(drawerOf)
  })

  it('leaves its first payment to the drawer that gave it, where a later one was typed by mistake', async () => {
    const supplier = { id: 'new', name: 'شركة إزمير', isNew: true }
    // Every edit opens the bill anew from the store, as the user would, so it builds on what the
    // last save wrote and not on an old form.
    const edit = async (fields: Partial<PurchaseForm>) => {
      const stored = storedRow('purchases', 'bill')
      if (stored) await saveForm({ ...formOf(stored, DEFAULT_SETTINGS), ...fields })
    }
    await seed({ shifts: [aShift({ openedBy: 'khaled' })] })
    await save({ supplier, lines: [aFormLine({ cost: '100' })], paid: '30', drawerOf: 'khaled' })
    await edit({ paid: '100', drawerOf: '' })
    // The edit before had paid all 100, so the mark for full payment is taken off together with
    // typing 30. The 70 typed by mistake must go as a later payment, and the first 30 must still
    // belong to the drawer that gave them.
    await edit({ paidInFull: false, paid: '30' })
    expect(storedRow('purchases', 'bill')).toMatchObject({ paid: 30_000, drawerOf: 'khaled' })
    expect(storedRow('purchases', 'bill')?.paidLater).toBeUndefined()
  })

  // The bill is 1000 dollars at a rate of 5, so 5_000_000 in home money, of which 1_000_000 was
  // recorded. The missing 4_000_000 is either a new payment, with its own method beside the first,
  // or a correction of the first, whose method is then replaced.
  it.each([
    { what: 'the rest is paid by bank', edit: { paidInFull: true }, rest: 4_000_000, ways: ['cash', 'bank'] },
    { what: 'they were dollars', edit: { paidInHome: false }, rest: 0, ways: ['bank'] },
  ])('tells of as many dinars as a bill has dollars whether $what', async ({ edit, rest, ways }) => {
    const supplier = { id: 'new', name: 'شركة إزمير', isNew: true }
    const inDollars = { supplier, currency: 'USD', rate: '5', lines: [aFormLine({ cost: '1000' })] }
    const stored = () => storedRow('purchases', 'bill') ?? aPurchase()
    await save({ ...inDollars, paid: '1000', paidInHome: true })
    const form = { ...formOf(stored(), DEFAULT_SETTINGS), ...edit }
    // The two figures share the same 4_000_000 between them: what one edit calls a payment the
    // other calls a correction, and none of it may appear in both.
    expect([paymentChangeOf(form), paidCorrectionOf(form)]).toEqual([rest, 4_000_000 - rest])
    await saveForm(withTender(form, { method: 'bank' }))
    const { paid, method, paidLater = [] } = stored()
    expect([paid, method, ...paidLater.map((later) => later.method)]).toEqual([5_000_000, ...ways])
  })

  // The supplier is not marked as new and is not in the books, which is how a form looks whose
  // supplier was deleted meanwhile.
  it('refuses a supplier who was deleted while it was open, and whom nobody would see any more', async () => {
    await expect(save({ supplier: { id: 'gone', name: 'شركة إزمير' } })).rejects.toThrow(
      'حُذف المورّد «شركة إزمير»',
    )
    expect(getData().purchases).toEqual([])
  })

  it('refuses a project that was deleted while it was open, unless the bill has named it ever since', async () => {
    const form = { projectId: 'gone', delivery: 'site' } as const
    await seed({ settings: { modules: ['projects'] } })
    await expect(save(form)).rejects.toThrow('حُذف المشروع بعد فتح الفاتورة')
    expect(getData().purchases).toEqual([])

    // The stored bill already names the missing project, so keeping that name is no new choice,
    // and the same form that was refused above is accepted.
    const old = aPurchase({ id: 'bill', projectId: 'gone' })
    await seed({ purchases: [old] })
    await save({ ...form, saved: old })
    expect(storedRow('purchases', 'bill')?.projectId).toBe('gone')
  })

  // The two entries have different keys, so the clash can be seen by the number alone. It is found
  // across products, and the whole bill is refused with no device left behind.
  it('refuses a number that two products share, and writes nothing', async () => {
    const lines = ['phone', 'tablet'].map((productId) =>
      aFormLine({ key: productId, productId, serials: serials('SN01') }),
    )
    await expect(save({ lines })).rejects.toThrow('الرقم SN01 مكتوب مرتين.')
    expect(getData()).toMatchObject({ purchases: [], serialUnits: [] })
  })
})

describe('phones that stand on the shelf', () => {
  const numbers = ['SN01', 'SN02', 'SN03']
  // The cost of 900 differs from the 1_000 that the bills charge, so the cost price shows whether
  // a bill's cost has taken effect, even where the stock stays the same.
  const phones = { id: 'phone', name: 'هاتف', trackStock: true, serialized: true, costPrice: 900 }
  const register = (typed = numbers) =>
    receiveUnits({ productId: 'phone', entries: typed.map((serial) => ({ id: serial, serial })) })
  // The quantity follows from the numbers given. With none it is '0', and callers that type no
  // numbers have to pass a quantity in their fields.
  const ofPhones = (...typed: string[]) =>
    aFormLine({ productId: 'phone', name: 'هاتف', qty: String(typed.length), serials: serials(...typed) })
  // A negative count of days puts the bill after today. The stored bill is looked up at each call:
  // if it is there the save is an edit, and after a deletion it is a new bill under the same id.
  const bill = (daysAgo: number, typed = numbers, fields: Partial<PurchaseFormLine> = {}) =>
    save({
      date: addDays(isoDay(), -daysAgo),
      saved: storedRow('purchases', 'bill'),
      lines: [{ ...ofPhones(...typed), ...fields }],
    })
  // Takes the devices from the register, so numbers have to be registered or billed before they
  // can be sold.
  const sell = (...sold: string[]) => {
    const units = (getData().serialUnits ?? []).filter(({ serial }) => sold.includes(serial)).map(soldUnitOf)
    const items = [anInvoiceLine({ productId: 'phone', qty: units.length, units })]
    return saveInvoice(anInvoiceInput({ id: 'sale', date: isoDay(), items }))
  }
  // The devices listed are all that the books know, sold ones included; the stock is what tells
  // how many are left.
  const shelf = () => {
    const { stock, costPrice } = { ...productNow('phone') }
    return { stock, costPrice, devices: getData().serialUnits?.map(({ serial }) => serial) }
  }

  beforeEach(async () => {
    await openTestBusiness({ settings: { businessType: 'electronics' } })
    await saveProduct({ ...phones, stock: 3 })
  })

  // The bill names the 3 phones that already stand there, so the stock stays at 3 instead of
  // rising to 6. That must hold for a bill dated before, on or after today.
  it.each([
    { which: 'have no numbers yet', isNumbered: false, daysAgo: 5 },
    { which: 'have their numbers', isNumbered: true, daysAgo: 5 },
    { which: 'have their numbers, and a bill of the same day', isNumbered: true, daysAgo: 0 },
    { which: 'have their numbers, and a bill of a later day', isNumbered: true, daysAgo: -1 },
  ])('are counted once where they $which', async ({ isNumbered, daysAgo }) => {
    if (isNumbered) await register()
    await bill(daysAgo)
    const once = { stock: 3, costPrice: 1_000, devices: numbers }
    expect(shelf()).toEqual(once)
    expect(getData().serialUnits?.map(({ purchaseId }) => purchaseId)).toEqual(['bill', 'bill', 'bill'])

    // The edit types no numbers, since itemOf carries over the unitIds of the stored line. The
    // quantity has to be given, because no numbers would make it '0'.
    const [saved] = storedRow('purchases', 'bill')?.items ?? []
    await bill(daysAgo, [], { saved, qty: '3', cost: '1.1' })
    expect(shelf()).toEqual({ ...once, costPrice: 1_100 })
    await deletePurchase('bill')
    // The phones were there before the bill, so deleting it takes away its cost and not the goods:
    // the stock stays at 3 and the cost returns to 900.
    expect(shelf()).toEqual({ ...once, costPrice: 900 })
    await restoreTrash(await storedTrash())
    expect(shelf()).toEqual({ ...once, costPrice: 1_100 })
    await expectStockToHold()
  })

  it.each([
    { sold: ['SN01'], left: ['SN02', 'SN03'], daysAgo: -1 },
    { sold: numbers, left: [], daysAgo: 0 },
  ])('are all on their bill, though $sold were sold before it', async ({ sold, left, daysAgo }) => {
    await register()
    await sell(...sold)
    // Compares two independent tellings, the product's stock and the devices whose state is in
    // stock, and asks that all three devices stay known although some are sold.
    const expectLeft = async () => {
      const onShelf = unitsInStock('phone', unitStatesIn(getData())).map(({ serial }) => serial)
      expect([productNow('phone')?.stock, onShelf]).toEqual([left.length, left])
      expect(getData().serialUnits).toHaveLength(3)
      await expectStockToHold()
    }
    await bill(daysAgo)
    // The supplier is owed for all three phones, so the bill keeps its full quantity and total,
    // whatever was sold before it was typed.
    expect(getData().purchases).toMatchObject([{ goodsTotal: 3_000, items: [{ qty: 3 }] }])
    expect(getData().serialUnits?.map(({ purchaseId }) => purchaseId)).toEqual(['bill', 'bill', 'bill'])
    await expectLeft()
    await deletePurchase('bill')
    await expectLeft()
    await restoreTrash(await storedTrash())
    expect(getData().serialUnits?.map(({ purchaseId }) => purchaseId)).toEqual(['bill', 'bill', 'bill'])
    await expectLeft()
  })

  it('are known by their numbers, whichever count had found them', async () => {
    await openTestBusiness({ settings: { businessType: 'electronics' } })
    await saveProduct({ ...phones, stock: 0 })
    const yesterday = addDays(isoDay(), -1)
    // The count sets the total first, and the numbers are then registered for pieces that it has
    // found, so they add no stock of their own.
    const found = async (counted: number, typed: string[], day = isoDay()) => {
      await saveCount([{ productId: 'phone', counted }], day)
      await register(typed)
    }
    const billed = (...typed: string[]) => save({ id: typed[0], date: isoDay(), lines: [ofPhones(...typed)] })
    await found(1, ['SN01'], yesterday)
    // The count that found SN01 now lies in closed days, while its bill is dated today. It has to
    // be recognised all the same.
    await seed({ settings: { booksClosedThrough: yesterday } })
    await found(2, ['SN02'])
    await found(5, ['SN03', 'SN04', 'SN05'])
    await billed('SN01')
    await billed('SN02')
    await billed('SN03', 'SN04', 'SN05')
    expect(productNow('phone')?.stock).toBe(5)

    // Two sales bring 5 down to 3, and the next count finds 4, of which one gets the number SN06.
    // Deleting the bill of SN02 and typing it anew must leave that 4 alone, though the device is
    // already sold.
    await sell('SN02', 'SN03')
    await found(4, ['SN06'])
    await deletePurchase('SN02')
    await billed('SN02')
    expect(shelf()).toMatchObject({ stock: 4, devices: ['SN01', 'SN02', 'SN03', 'SN04', 'SN05', 'SN06'] })
    await expectStockToHold()
  })

  // Where the phones had numbers the bill finds them there, and the stock is 3. Where they had
  // none and the bill is said to bring others, it is 3 + 3 = 6.
  it.each([
    { which: 'had been there before it', isNumbered: true, stock: 3 },
    { which: 'had come with it', isNumbered: false, stock: 6 },
  ])('are on their bill again where that is typed anew, and $which', async ({ isNumbered, stock }) => {
    if (isNumbered) await register()
    await bill(0, numbers, { isFound: isNumbered })
    await sell('SN01', 'SN02')
    // The second typing does not say again whether the phones were found. The books have to know
    // it from the bill that was deleted.
    const retype = async () => {
      await deletePurchase('bill')
      await bill(0)
      expect(getData().serialUnits?.map(({ purchaseId }) => purchaseId)).toEqual(['bill', 'bill', 'bill'])
    }
    await retype()
    expect(productNow('phone')?.stock).toBe(stock - 2)
    const at = { invoiceId: 'sale', lineIndex: 0 }
    const sale = storedRow('invoices', 'sale') ?? anInvoice()
    const back = {
      allocations: [{ ...at, qty: 2 }],
      units: { [saleLineKey(at)]: sale.items[0]?.units ?? [] },
    }
    await createCustomerReturn(sale, back)
    // Typed anew once more after the two sold phones came back, as their devices now have a sale
    // and a return behind them.
    await retype()
    expect(productNow('phone')?.stock).toBe(stock)
    await expectStockToHold()
  })

  it('are on one bill alone, where a deleted one was typed anew and comes back', async () => {
    await register()
    await bill(0)
    await deletePurchase('bill')
    await save({ id: 'again', date: isoDay(), lines: [ofPhones(...numbers)] })
    // A restore that cannot be done reports its reason in `refused` and does not throw, so the
    // result has to be looked at.
    const { refused } = await restoreTrash(await storedTrash())
    expect(refused).toMatchObject([{ message: 'الرقم SN01 مسجّل من قبل على «هاتف».' }])
    expect(getData().purchases).toHaveLength(1)
  })

  describe('beside which a bill brings others', () => {
    const others = ['SN02', 'SN03', 'SN04', 'SN05']
    // Opens another business in place of the one with 3 phones from the outer setup, so that each
    // case sets its own number of phones.
    const begin = async (stock: number, typed: string[] = []) => {
      await openTestBusiness({ settings: { businessType: 'electronics' } })
      await saveProduct({ ...phones, stock })
      if (typed.length > 0) await register(typed)
      await nextMoment()
    }
    // Pieces without a number are in the stock but have no device, so the devices on the shelf are
    // fewer by just that many.
    const expectStock = async (stock: number, unnumbered = 0) => {
      const onShelf = unitsInStock('phone', unitStatesIn(getData()))
      expect([productNow('phone')?.stock, onShelf.length]).toEqual([stock, stock - unnumbered])
      await expectStockToHold()
    }

    // The bill always lists SN01 and four others. With SN01 alone on the shelf that gives 1 + 4 =
    // 5, less 1 if it was sold. With five numbered phones there it gives 5 + 4 = 9. Where three or
    // five stood there and SN01 alone had a number, the five on the bill cover them all, and the
    // stock is 5.
    it.each([
      { which: 'the one that was sold before it', there: ['SN01'], sold: ['SN01'], stock: 4 },
      { which: 'the one on the shelf', there: ['SN01'], stock: 5 },
      {
        which: 'the one on the shelf, though he says that they came since',
        there: ['SN01'],
        isFound: false,
        stock: 5,
      },
      { which: 'one of five on the shelf', there: ['SN01', 'SN06', 'SN07', 'SN08', 'SN09'], stock: 9 },
      {
        which: 'the one beside four without a number, as he says',
        there: ['SN01'],
        unnumbered: 4,
        isFound: false,
        stock: 9,
      },
      { which: 'three, of which one alone had its number', first: 3, there: ['SN01'], stock: 5 },
      { which: 'all five, of which one alone had its number', first: 5, there: ['SN01'], stock: 5 },
      { which: 'those five, of which it was sold', first: 5, there: ['SN01'], sold: ['SN01'], stock: 4 },
    ])('are counted once: $which', async (of) => {
      // The default of `first` reads `there`, so `there` has to be taken out before it. Cases that
      // leave `first` out have a number for every phone.
      const { there, first = there.length, sold = [], unnumbered = 0, isFound, stock } = of
      await begin(first, there)
      if (unnumbered > 0) {
        // Four phones without numbers come by a bill of their own, said to be new, so they add to
        // the stock instead of being taken for those that stand there.
        const older = aFormLine({ productId: 'phone', name: 'هاتف', qty: String(unnumbered), isFound: false })
        await save({ id: 'older', date: isoDay(), lines: [older] })
      }
      if (sold.length > 0) await sell(...sold)
      // Kept from before the bill, since deleting it has to lead back to exactly this stock.
      const before = productNow('phone')?.stock
      await bill(0, ['SN01', ...others], { isFound })
      await expectStock(stock, unnumbered)

      // The cost alone changes, 5 at 2_000 each making 10_000. Saving an opened bill must not
      // judge anew which of its phones had been there.
      const opened = formOf(storedRow('purchases', 'bill') ?? aPurchase(), DEFAULT_SETTINGS)
      await saveForm({ ...opened, lines: opened.lines.map((line) => ({ ...line, cost: '2' })) })
      expect(storedRow('purchases', 'bill')).toMatchObject({ goodsTotal: 10_000 })
      await expectStock(stock, unnumbered)
      await deletePurchase('bill')
      expect(productNow('phone')?.stock).toBe(before)
      await restoreTrash((await storedTrash()).filter(({ kind }) => kind === 'purchase'))
      await expectStock(stock, unnumbered)
    })

    // The quantity is that of the whole line after the edit, while the numbers are those being
    // added. The one already stored comes along in the unitIds of the saved line.
    const ofOthers = { qty: '5', serials: serials(...others) }
    it.each([
      {
        what: 'others on its line',
        billed: ['SN01'],
        edit: (line: PurchaseFormLine) => [{ ...line, ...ofOthers }],
      },
      {
        what: 'others on a line of theirs',
        billed: ['SN01'],
        edit: (line: PurchaseFormLine) => [line, ofPhones(...others)],
      },
      {
        what: 'it to the others',
        billed: others,
        // The reverse order: the four new phones are billed first, and the one from the shelf
        // joins them by the edit.
        edit: (line: PurchaseFormLine) => [{ ...line, qty: '5', serials: serials('SN01') }],
      },
    ])('are counted once where an edit of the bill adds $what', async ({ billed, edit }) => {
      await begin(1, ['SN01'])
      await bill(5, billed)
      const opened = formOf(storedRow('purchases', 'bill') ?? aPurchase(), DEFAULT_SETTINGS)
      // One line may become two in these edits, hence flatMap. Each way ends at the 1 phone from
      // the shelf and 4 that the bill brought.
      await saveForm({ ...opened, lines: opened.lines.flatMap(edit) })
      await expectStock(5)
    })

    // One phone without a number and four billed as new make 5. Once the first gets its number and
    // is added to the bill, the stock must stay at 5 and not become 6, whether he says that it was
    // found or says nothing.
    it.each([undefined, true])(
      'are counted once where one gets its number after the bill, and is added to it: found is %s',
      async (isFound) => {
        await begin(1)
        await bill(0, others, { isFound: false })
        await nextMoment()
        await register(['SN01'])
        const opened = formOf(storedRow('purchases', 'bill') ?? aPurchase(), DEFAULT_SETTINGS)
        // The key is set even where its value is undefined, so the spread also clears an answer
        // that the opened line may hold.
        const added = { isFound, qty: '5', serials: serials('SN01') }
        await saveForm({ ...opened, lines: opened.lines.map((line) => ({ ...line, ...added })) })
        expect(storedRow('purchases', 'bill')).toMatchObject({ goodsTotal: 5_000 })
        await expectStock(5)
      },
    )
  })

  it.each([{ isDeleted: false }, { isDeleted: true }])(
    'are on the bill that had brought them, though they got their numbers there: typed anew is $isDeleted',
    async ({ isDeleted }) => {
      await openTestBusiness({ settings: { businessType: 'electronics' } })
      await saveProduct({ ...phones, stock: 0 })
      await bill(0, [], { qty: '3' })
      await nextMoment()
      await register(['SN01', 'SN02'])
      await sell('SN01')
      // Read before the bill may be deleted, as the stored line is gone afterwards.
      const [saved] = storedRow('purchases', 'bill')?.items ?? []
      if (isDeleted) await deletePurchase('bill')
      // Two of the numbers were registered after the first save and SN03 is typed here for the
      // first time. In both cases the three have to be recognised as the three pieces that this
      // bill had brought.
      await bill(0, numbers, { saved: isDeleted ? undefined : saved })

      const expectBilled = async () => {
        expect(getData().purchases).toMatchObject([{ goodsTotal: 3_000, items: [{ qty: 3 }] }])
        expect(getData().serialUnits?.map(({ purchaseId }) => purchaseId)).toEqual(['bill', 'bill', 'bill'])
        expect(shelf()).toMatchObject({ stock: 2, devices: numbers })
        await expectStockToHold()
      }
      await expectBilled()
      await deletePurchase('bill')
      // These phones came by the bill alone, so without it the one sale leaves a stock of 0 - 1 =
      // -1, and the sold device is the only one that remains.
      expect(shelf()).toMatchObject({ stock: -1, devices: ['SN01'] })
      // Where the bill was typed anew the trash can hold the first deletion too. The latest comes
      // first in this order, and it alone is restored.
      const [last] = (await storedTrash()).sort((a, b) => b.deletedAt.localeCompare(a.deletedAt))
      await restoreTrash(last ? [last] : [])
      await expectBilled()
    },
  )

  // A bill dated after the sale that names the sold number alone is refused. Without the number it
  // brings one piece: 3 - 1 + 1 = 3, and no device is added.
  it.each([60, 1])('were bought back where they were sold %i days before', async (days) => {
    await register()
    await sell('SN01')
    await expect(bill(-days, ['SN01'])).rejects.toThrow('الرقم SN01 مسجّل من قبل')
    await bill(-days, [], { qty: '1' })
    expect(shelf()).toMatchObject({ stock: 3, devices: numbers })
  })

  it('are others than those of a bill where each has another number', async () => {
    await register()
    await bill(5, ['SN04', 'SN05'])
    // The numbers differ, so the two phones are added even though the bill is dated earlier. The
    // cost is the average: (3 × 900 + 2 × 1_000) / 5 = 940.
    expect(shelf()).toEqual({ stock: 5, costPrice: 940, devices: [...numbers, 'SN04', 'SN05'].sort() })
  })

  it.each([
    {
      which: 'came with another bill',
      meanwhile: () => save({ id: 'first', date: isoDay(), lines: [ofPhones('SN01')] }),
    },
    {
      which: 'is another product',
      meanwhile: async () =>
        seed({ serialUnits: [aSerialUnit({ id: 'SN01', serial: 'SN01', productId: 'tablet' })] }),
    },
    { which: 'is said to have come since', meanwhile: async () => {}, said: { isFound: false } },
  ])('keep a number from a bill where its device $which', async ({ meanwhile, said }) => {
    // The numbers are registered first, then the case happens, then the bill is tried. Cases
    // without `said` pass undefined, for which the helper's empty default steps in.
    await register()
    await meanwhile()
    await expect(bill(5, ['SN01', 'SN02'], said)).rejects.toThrow('الرقم SN01 مسجّل من قبل')
  })
})

// The lines are judged by their sum. 96 and 24 make 120, more than the 30 counted, so all are
// added and give 150; judged alone, the 24 could pass for counted goods. 20 and 10 make just the
// 30 that were counted, so nothing is added.
it.each([
  { brings: ['100'], stock: 130 },
  { brings: ['50', '50'], stock: 130 },
  { brings: ['96', '24'], stock: 150 },
  { brings: ['20', '10'], stock: 30 },
])('judges by all $brings of a product whether they were among the 30 that were counted', async (of) => {
  await openTestBusiness()
  await saveProduct({ id: 'product', name: 'أرز', trackStock: true, stock: 0 })
  await saveCount([{ productId: 'product', counted: 30 }])
  await nextMoment()
  // The second line is free, as with goods given on top of an order. It has to count towards the
  // sum all the same.
  const lines = of.brings.map((qty, at) => aFormLine({ key: `${at}`, qty, cost: at === 0 ? '1' : '0' }))
  await save({ date: isoDay(), lines })
  expect(productNow('product')?.stock).toBe(of.stock)
  const bill = storedRow('purchases', 'bill') ?? aPurchase()
  // Another reference is no reason to judge again: by now the stock includes the bill, and a new
  // comparison with it could come out differently.
  await saveForm({ ...formOf(bill, DEFAULT_SETTINGS), supplierRef: '17' })
  expect(productNow('product')?.stock).toBe(of.stock)
  await expectStockToHold()
})

// The 20 pieces were there and the bill is said to have found them, so 20 is the whole stock and
// the write-off is -20. The edit after the deletion must neither double it nor undo it.
it('writes goods off once that were typed before their bill, also where that is edited after their product is gone', async () => {
  await openTestBusiness()
  await saveProduct({ id: 'product', name: 'أرز', trackStock: true, stock: 20, costPrice: 1_000 })
  await nextMoment()
  await save({ date: isoDay(), lines: [aFormLine({ qty: '20', isFound: true })] })
  await deleteProducts(['product'])
  const bill = storedRow('purchases', 'bill') ?? aPurchase()
  await saveForm({ ...formOf(bill, DEFAULT_SETTINGS), supplierRef: '17' })
  expect(storedRow('stockMoves', writeOffId('product'))?.qty).toBe(-20)
})

// Tracking is switched off between the bill and its edit. The stock must remain 20; it would be 40
// if the edit took the found goods for new ones.
it('brings no goods again that had been found before their bill, where that is edited once nobody follows them', async () => {
  await openTestBusiness()
  await saveProduct({ id: 'product', name: 'أرز', trackStock: true, stock: 20, costPrice: 1_000 })
  await nextMoment()
  await save({ date: isoDay(), lines: [aFormLine({ qty: '20', isFound: true })] })
  await saveProduct({ id: 'product', name: 'أرز', trackStock: false })
  const bill = storedRow('purchases', 'bill') ?? aPurchase()
  await saveForm({ ...formOf(bill, DEFAULT_SETTINGS), supplierRef: '17' })
  expect(productNow('product')?.stock).toBe(20)
})

it('keeps cartons and cans apart on a bill from when cartons were counted, whatever they cost by now', async () => {
  await openTestBusiness({ catalog: [aProduct({ unit: 'كرتون', stock: 0 })] })
  await save({ lines: [aFormLine({ qty: '10', cost: '120' })] })
  const cans = { id: 'product', name: 'أرز', unit: 'علبة' }
  // One carton now stands for 12 cans, so the 10 cartons on the stored bill count as 120. The next
  // save sets the cost of a can to 60, which the correction below uses on purpose.
  await saveProduct(cans, undefined, { unitsInOne: 12 })
  await saveProduct({ ...cans, costPrice: 60_000 })
  // Opens the bill from the store for each change, so the second change works on lines that have
  // been stored and read back once.
  const change = async (changed: (lines: PurchaseForm['lines']) => PurchaseForm['lines']) => {
    const opened = formOf(storedRow('purchases', 'bill') ?? aPurchase(), DEFAULT_SETTINGS)
    await saveForm({ ...opened, lines: changed(opened.lines) })
    return productNow()?.stock
  }
  const added = lineOf({ product: productNow() ?? aProduct(), qty: 10 }, aForm())
  // The old line still means cartons and the added one means cans: 10 × 12 + 10 = 130.
  expect(await change((lines) => [...lines, added])).toBe(120 + 10)
  // The corrected cost equals what one can costs by now. The line must still be read as 9 cartons,
  // 108 cans, and not be taken for cans because of its price.
  const corrected = { qty: '9', cost: '60' }
  expect(await change(([cartons = added, ...rest]) => [{ ...cartons, ...corrected }, ...rest])).toBe(108 + 10)
  await expectStockToHold()
})

// The same goods come to 2_550 with three decimals and to 3_000 rounded to whole units. Each bill
// is opened under the other setting, where adding it up again would give the other total.
it.each([
  { written: 3, shown: 0, goodsTotal: 2_550 },
  { written: 0, shown: 3, goodsTotal: 3_000 },
])('keeps the figures of a bill written with $written decimals, with $shown shown', async (of) => {
  const { goodsTotal, shown: decimals } = of
  const extras = [{ label: 'شحن', amount: 7_125, rate: 1 }]
  const total = goodsTotal + 7_125
  // The landed cost spreads the carriage over the 10 pieces: (2_550 + 7_125) / 10 = 967.5, or
  // 1_012.5 for the rounded bill.
  const items = [aPurchaseItem({ qty: 10, unitCost: 255, landedUnitCost: total / 10 })]
  const bill = aPurchase({ items, extras, goodsTotal, extrasTotal: 7_125, total, paid: goodsTotal })
  await openTestBusiness({ purchases: [bill], settings: { decimals } })
  const opened = formOf(bill, { ...DEFAULT_SETTINGS, decimals })
  // The reference alone is changed. The cost of 255 may not survive as a text with no decimals;
  // boughtOn compares the text with the one that formLineOf makes and, where they are equal, takes
  // the stored number.
  await saveForm({ ...opened, supplierRef: '17' })
  const { paid } = bill
  expect(storedRow('purchases', bill.id)).toMatchObject({
    items,
    extras,
    goodsTotal,
    total,
    paid,
    supplierRef: '17',
  })
})
