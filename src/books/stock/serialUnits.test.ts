/*
 * Checks the register of numbered devices against an in-memory shop: what is refused on receipt,
 * how numbers are normalised, and how edits and deletions reach the documents that name a device.
 * Before each test the shop is opened anew with one registered device, so a test may write freely
 * without disturbing the next. Calls go through the public functions of the register, and the
 * results are read back from the stored rows, from the views, or from the text of a refusal. The
 * expected limits follow from the seeded stock and purchase, so changing those numbers changes the
 * messages below.
 */
import { publicDocument } from '@/core/messaging/publicDocument'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { soldUnitOf } from '@/core/stock/serials'
import { aProduct, aPurchase, aPurchaseItem, aSerialUnit } from '@/core/stock/testing/fixtures'
import { unitStatesIn, unitsOutOn } from '@/core/stock/unitStates'
import { isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { useInvoice } from '@/store/views/invoices'
import {
  deleteUnit,
  deleteUnitProblem,
  editUnit,
  receiptsProblem,
  receiveProblem,
  receiveUnits,
  type UnitReceipt,
} from './serialUnits'
import { writeOffStock } from './writeOffs'

/**
 * Five on the shelf less the one registered device leaves four without numbers, the limit that the
 * refusals below quote.
 */
const phone = aProduct({ id: 'phone', name: 'هاتف', serialized: true, stock: 5 })
const known = aSerialUnit({ id: 'known', productId: 'phone', serial: 'SN1001', serial2: 'SN2002' })

const typed = (...serials: string[]) => serials.map((serial) => ({ serial }))

/**
 * Fields replace the defaults whole: a given `entries` drops the default number instead of adding
 * to it.
 */
const receipt = (fields: Partial<UnitReceipt> = {}): UnitReceipt => ({
  productId: 'phone',
  entries: typed('A-100 1'),
  ...fields,
})

// The two lines make 2.6 devices, yet three may be numbered: a fraction counts as a whole device.
// The registered one names another origin or none, as it takes nothing from these three.
beforeEach(() =>
  openTestBusiness({
    catalog: [phone, aProduct({ id: 'tablet', name: 'لوحي', serialized: true }), aProduct({ id: 'rice' })],
    serialUnits: [known],
    purchases: [
      aPurchase({
        date: '2024-04-02',
        items: [1, 1.6].map((qty) => aPurchaseItem({ productId: 'phone', qty })),
      }),
    ],
  }),
)

// Numbers are compared after normalising: 'sn-٢٠٠٢' meets SN2002, and '1-2' shrinks to two
// characters. Four numbers still fit the shelf, so in that case it is the purchase that refuses
// them.
it.each([
  { of: 'a product that is gone', given: { productId: 'gone' }, problem: 'هذا الصنف غير موجود في الأصناف.' },
  {
    of: 'a product without numbers',
    given: { productId: 'rice' },
    problem: 'الصنف «أرز» لا يُباع برقم تسلسلي. فعّل ذلك من بيانات الصنف أولًا.',
  },
  { of: 'nothing', given: { entries: [] }, problem: 'اكتب رقمًا واحدًا على الأقل.' },
  {
    of: 'a short second number',
    given: { entries: [{ serial: 'A1001', serial2: '1-2' }] },
    problem: 'الرقم قصير جدًا، تأكّد منه.',
  },
  {
    of: 'two equal numbers',
    given: { entries: [{ serial: 'a1001', serial2: 'A 1001' }] },
    problem: 'الرقم A1001 مكتوب مرتين.',
  },
  {
    of: 'a known second number',
    given: { entries: typed('sn-٢٠٠٢') },
    problem: 'الرقم SN2002 مسجّل من قبل على «هاتف».',
  },
  {
    of: 'more than the shelf holds',
    given: { entries: typed('A001', 'A002', 'A003', 'A004', 'A005') },
    problem: 'في المخزون 4 من «هاتف» دون أرقام فقط، وكتبت 5.',
  },
  {
    of: 'more than were bought',
    given: { purchaseId: 'purchase', entries: typed('A001', 'A002', 'A003', 'A004') },
    problem: 'بقي 3 من «هاتف» في فاتورة الشراء هذه دون أرقام، وكتبت 4.',
  },
  { of: 'an unknown purchase', given: { purchaseId: 'gone' }, problem: 'فاتورة الشراء هذه غير موجودة.' },
])('refuses the receipt of $of, and writes nothing', async ({ given, problem }) => {
  expect(receiveProblem(receipt(given))).toBe(problem)
  // The write must refuse by itself with the same words, even if nobody asked for the problem
  // first.
  await expect(receiveUnits(receipt(given))).rejects.toThrow(problem)
  expect(getData().serialUnits).toEqual([known])
})

// Each receipt is fine alone; the clash shows only when they are checked together.
it('sees a number that two products of one purchase share', () => {
  const receipts = [receipt(), receipt({ productId: 'tablet' })]
  expect(receiptsProblem(receipts)).toBe('الرقم A1001 مكتوب مرتين.')
})

it('registers the devices of a purchase on its day, once', async () => {
  const entries = [
    { id: 'first', serial: 'a-100 1', serial2: ' ', note: ' مستعمل ' },
    { id: 'second', serial: '٣٥٦.٧' },
  ]
  const given = receipt({ purchaseId: 'purchase', entries })
  expect(await receiveUnits(given)).toEqual(['first', 'second'])
  // The same ids again count as the same receipt, not as numbers already taken. The three units
  // are the seeded one and these two.
  expect(await receiveUnits(given)).toEqual(['first', 'second'])
  expect(getData().serialUnits).toHaveLength(3)
  expect(storedRow('serialUnits', 'first')).toMatchObject({ serial: 'A1001', note: 'مستعمل' })
  // A blank second number is left out of the row, not stored as an empty string.
  expect(storedRow('serialUnits', 'first')).not.toHaveProperty('serial2')
  expect(storedRow('serialUnits', 'second')).toMatchObject({
    serial: '3567',
    purchaseId: 'purchase',
    receivedOn: '2024-04-02',
  })
})

it('corrects the numbers of a device, also by swapping them', async () => {
  await seed({ serialUnits: [aSerialUnit({ id: 'other', serial: 'X9999' })] })
  // Both numbers are already registered, but on this very device, so the search for duplicates has
  // to pass over it.
  await editUnit('known', { serial: 'SN2002', serial2: 'SN1001', note: 'ملاحظة' })
  await editUnit('known', { serial2: '' })
  expect(storedRow('serialUnits', 'known')).toMatchObject({ serial: 'SN2002', note: 'ملاحظة' })
  expect(storedRow('serialUnits', 'known')).not.toHaveProperty('serial2')

  await expect(editUnit('known', { serial: 'x-9999' })).rejects.toThrow('الرقم X9999 مسجّل على جهاز آخر.')
  // Only the second number is given, so it must be compared with the stored first one, SN2002
  // since the swap.
  await expect(editUnit('known', { serial2: 'SN2002' })).rejects.toThrow('الرقمان متطابقان.')
  await expect(editUnit('known', { serial: '' })).rejects.toThrow('اكتب الرقم التسلسلي أو رقم IMEI.')
  await expect(editUnit('gone', {})).rejects.toThrow('هذا الجهاز غير موجود.')
})

it('corrects the number of a sold device wherever its sale is shown', async () => {
  const items = [anInvoiceLine({ productId: 'phone', units: [soldUnitOf(known)] })]
  await seed({ invoices: [anInvoice({ id: 'sale', items })] })
  await editUnit('known', { serial: 'sn-3003', serial2: '' })

  const corrected = { id: 'known', serial: 'SN3003' }
  const shared = publicDocument(getData(), DEFAULT_SETTINGS, 'invoice', 'sale', isoDay())
  expect(useInvoice.read('sale')?.invoice.items[0]?.units).toEqual([corrected])
  expect(shared?.doc).toMatchObject({ invoice: { items: [{ units: [{ serial: 'SN3003' }] }] } })
  // `items` here still carries the numbers copied at the sale; the register's correction must win
  // over them.
  expect(unitsOutOn({ id: 'sale', items }, 0, unitStatesIn(getData()))).toEqual([corrected])
})

it('takes a device out of the register, unless a document names it', async () => {
  await seed({
    serialUnits: [aSerialUnit({ id: 'sold' }), aSerialUnit({ id: 'broken', productId: 'phone' })],
    invoices: [
      anInvoice({ number: '7', items: [anInvoiceLine({ units: [{ id: 'sold', serial: 'SN1' }] })] }),
    ],
  })
  const broken = storedRow('serialUnits', 'broken') ?? known
  // From here on the write-off names the device, which blocks its deletion just as an invoice
  // does.
  await writeOffStock({ productId: 'phone', qty: 1, kind: 'damaged', units: [soldUnitOf(broken)] })

  expect(deleteUnitProblem('sold')).toBe('هذا الجهاز مذكور في مستند رقم 7، فلا يُحذف.')
  await expect(deleteUnit('sold')).rejects.toThrow('رقم 7')
  await expect(deleteUnit('broken')).rejects.toThrow('أُتلف')
  await deleteUnit('known')
  // Deleting again neither fails nor adds a second entry to the trail.
  await deleteUnit('known')
  expect(getData().serialUnits?.map(({ id }) => id)).toEqual(['broken', 'sold'])
  expect(getData().trail).toMatchObject([{ coll: 'serialUnits', docId: 'known' }])
})
