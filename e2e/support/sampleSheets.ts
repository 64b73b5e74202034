/** One document of each kind that no journey prints, with whatever texts a test puts into it. */

import type { KitchenTicket } from '@/core/food/kitchenTickets'
import { aFundLine, aFundStatement } from '@/core/projects/testing/fixtures'
import { leaseSheetView } from '@/core/rentals/leaseSheet'
import { repairSheetView } from '@/core/repairs/repairSheet'
import { aLease, aProperty, aRentalUnit, aWorkOrder } from '@/core/trade/testing/fixtures'
import type { PrintDoc } from '@/features/print/documents'

/**
 * Both are fixed and fall on the same day, so the dates given here do not depend on when the tests
 * run.
 */
const DAY = '2026-03-10'
const AT = '2026-03-10T10:00:00.000Z'

/**
 * Calls `row` with 0 up to `count` - 1, so a count of 0 gives an empty list. The samples use the
 * index to vary their rows.
 */
const rows = <Row>(count: number, row: (at: number) => Row) =>
  Array.from({ length: count }, (_, at) => row(at))

/** Each of its lists has `length` rows. */
export function sampleSheets(text: string, length: number): PrintDoc[] {
  // The figures agree with each other: 900,000 less 90,000 and 10,000 leaves 800,000. The subclaim
  // below uses this object as both its current and its previous claim, so its `toDate` has to be
  // twice each figure, and its `pct` is 1,800,000 of 12,000,000, which is 15. Change one and the
  // others must follow.
  const claim = { gross: 900_000, retention: 90_000, recovery: 10_000, net: 800_000 }
  // It has spent 112,500 more than planned. The fund's lines with an odd index point to it by the
  // id `roof` and the others to no item, so two lines or more show both cases; the id has to stay
  // the same in both places.
  const workItem = { id: 'roof', name: text, round: 1, qty: 12, unit: 'م²', planned: 500_000, spent: 612_500 }
  const ticket: KitchenTicket = {
    orderNumber: '128',
    channel: 'في المطعم',
    table: '5',
    waiter: text,
    at: AT,
    round: 2,
    roundLabel: 'إضافة 2',
    station: 'main',
    stationName: 'الشواية',
    note: text,
    lines: rows(length, (at) => ({
      qty: at + 1,
      name: at % 3 ? 'برجر لحم' : text,
      omits: ['بدون بصل', 'بدون مخلل'],
      adds: ['+ جبن'],
      notes: ['حار'],
      note: text,
      seat: '2',
      from: 'وجبة عائلية',
    })),
  }
  // This one has three lines whatever `length` is, so a longer list does not lengthen the repair
  // sheets. `as const` keeps `part` a literal, where a plain string would be too wide for the type
  // of the line.
  const workOrder = aWorkOrder({
    number: '1042',
    customerName: text,
    customerPhone: '0912345678',
    device: text,
    serial: '356938035643809',
    serial2: '356938035643817',
    fault: text,
    accessories: ['شاحن', text],
    condition: text,
    estimate: 250_000,
    promisedOn: DAY,
    status: 'ready',
    unrepaired: true,
    lines: rows(3, () => ({ name: text, qty: 2, unitPrice: 12_500, kind: 'part' as const })),
  })
  // One view feeds both the receipt and the label below, so the two show the same order. Its list
  // of entries is empty.
  const repair = repairSheetView(workOrder, { entries: [] }, 3)
  // A few kinds come in two variants. The cancelled ticket keeps at most two lines and copies
  // them, which leaves the first ticket as it was. Sums that belong together are kept in step:
  // 1,250 × 18,500 is 23,125,000 for each line of the site issue, and its total is that times
  // `length`; the voucher goes from -250,000 by 1,500,000 to 1,250,000; the custody's 10,000,000
  // less 8,000,000 and 500,000 leaves 1,500,000, and its two projects add up to the 8,000,000
  // spent. The report's second section has no rows at any length.
  return [
    { kind: 'calibration', sample: true },
    { kind: 'calibration' },
    { kind: 'kitchen', ticket },
    {
      kind: 'kitchen',
      ticket: {
        ...ticket,
        cancel: true,
        copy: true,
        lines: ticket.lines.slice(0, 2).map((line) => ({ ...line, voided: true })),
      },
    },
    { kind: 'repair', variant: 'receipt', sheet: repair },
    { kind: 'repair', variant: 'label', sheet: repair },
    {
      kind: 'fund',
      statement: aFundStatement({
        projectName: text,
        customerName: text,
        lines: rows(length, (at) =>
          aFundLine({ key: `x:${at}`, label: text, amount: 12_500, workItemId: at % 2 ? 'roof' : undefined }),
        ),
        workItems: [workItem],
        fee: 50_000,
        margin: -20_000,
        requested: 1_000_000,
        note: text,
        batches: [{ number: 1, date: DAY, amount: 2_000_000 }],
        received: 2_000_000,
        returned: 10_000,
        spentBefore: 400_000,
        left: -125_500,
      }),
    },
    {
      kind: 'subclaim',
      sheet: {
        claimId: 'claim',
        number: 2,
        ref: 'A-17',
        date: DAY,
        note: text,
        projectName: text,
        site: text,
        supplierName: text,
        trade: 'كهرباء',
        scope: text,
        value: 12_000_000,
        retentionPct: 10,
        current: claim,
        previous: claim,
        toDate: { gross: 1_800_000, retention: 180_000, recovery: 20_000, net: 1_600_000 },
        pct: 15,
      },
    },
    {
      kind: 'siteIssue',
      withCost: true,
      sheet: {
        issueId: 'issue',
        direction: 'out',
        direct: false,
        number: 3,
        date: DAY,
        note: text,
        projectName: text,
        site: text,
        customerName: text,
        lines: rows(length, (at) => ({
          name: at % 4 ? 'إسمنت' : text,
          unit: 'كيس',
          qty: 1_250,
          unitCost: 18_500,
          value: 23_125_000,
        })),
        total: 23_125_000 * length,
      },
    },
    {
      kind: 'custodyVoucher',
      sheet: {
        transferId: 'feed',
        kind: 'feed',
        number: '42',
        date: DAY,
        holderName: text,
        title: 'مهندس موقع',
        amount: 1_500_000,
        account: text,
        note: text,
        before: -250_000,
        after: 1_250_000,
      },
    },
    {
      kind: 'custodyStatement',
      sheet: {
        custodyId: 'custody',
        holderName: text,
        title: 'مهندس موقع',
        openedAt: DAY,
        lines: rows(length, (at) => ({
          id: `${at}`,
          date: DAY,
          kind: at % 3 ? 'spend' : 'feed',
          label: at % 4 ? 'وقود' : text,
          project: at % 5 ? 'فيلا السراج' : text,
          received: at % 3 ? 0 : 1_250_500,
          paid: at % 3 ? 1_250_500 : 0,
          balance: at % 2 ? -1_500_000 : 12_500_250,
          number: `${at + 1}`,
        })),
        fed: 10_000_000,
        spent: 8_000_000,
        returned: 500_000,
        balance: 1_500_000,
        byProject: [
          { name: text, amount: 5_000_000 },
          { name: 'بدون مشروع', amount: 3_000_000 },
        ],
      },
    },
    {
      kind: 'lease',
      sheet: leaseSheetView(
        aLease({
          customerName: text,
          customerPhone: '0912345678',
          note: text,
          increasePct: 5,
          deposit: 500_000,
        }),
        aRentalUnit({ name: text, area: 120, furnished: true }),
        aProperty({ name: text, address: text }),
        500_000,
      ),
    },
    {
      kind: 'report',
      view: {
        kind: 'sales',
        title: 'المبيعات حسب الصنف',
        period: '01/03/2026 - 31/03/2026',
        asOf: Date.parse(AT),
        headline: [
          { label: 'صافي المبيعات', value: '1,250.500', tone: 'paid', delta: 'أعلى بنسبة 12.5%' },
          { label: text, value: '35 بالسالب', tone: 'debt' },
        ],
        sections: [
          {
            title: text,
            columns: [
              { label: 'الصنف' },
              { label: 'التاريخ', kind: 'date' },
              { label: 'الكمية', kind: 'number' },
              { label: 'السعر', kind: 'money' },
              { label: 'الربح', kind: 'percent' },
              { label: 'الإجمالي', kind: 'money' },
            ],
            rows: rows(length, (at) => ({
              cells: [at % 4 ? 'إسمنت' : text, '10/03/2026', '12', '1,250.5', '12.5%', '15,006'],
              tone: at % 5 ? undefined : 'debt',
              indent: at % 2,
            })),
            total: { cells: ['الإجمالي', '', '', '', '', '150,060'] },
          },
          { columns: [{ label: 'الزبون' }, { label: 'عليه', kind: 'money' }], rows: [] },
        ],
        notes: [text],
        truncated: true,
      },
    },
  ]
}
