/*
 * Checks how a project's records turn into the lines its client sees, and what remains to bill
 * once statements exist. The first table feeds records to `fundCostLines` and compares key, label
 * and amount. The second hands `pendingLines` current costs and earlier statements, which meet
 * only through the line key. That is why the keys are spelled out in the first table: a changed
 * key would make a billed cost look deleted and new at once.
 */
import { aCategory, anExpense } from '@/core/money/testing/fixtures'
import {
  aBillFor,
  aFundLine,
  aLabourDay,
  anEquipmentDay,
  aSiteIssue,
  aSubClaim,
  movesFor,
} from '@/core/projects/testing/fixtures'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aPayrollEntry } from '@/core/staff/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { type FundInputs, fundCostLines, pendingLines } from './fundCostLines'

const projectId = 'project-1'
/**
 * Each item is worth 1 × 10, so the four returned goods come to 40 and show as -40. Four names
 * also pass the limit of three, so the label ends in the words for "and others".
 */
const goods = (...names: string[]) => names.map((name) => ({ productId: name, name, qty: 1, unitCost: 10 }))
/**
 * An issue needs its stock moves beside it, because `fundCostLines` drops incomplete ones; the
 * case without moves expects no line.
 */
const withMoves = (issue = aSiteIssue()) => ({ siteIssues: [issue], stockMoves: movesFor(issue) })
/**
 * The total of 900 differs from the issue's 15,000 on purpose: once the issue arrives, the line
 * keeps the purchase's key and label but takes the issue's value.
 */
const purchases = [aPurchase({ id: 'bought', projectId, supplierName: 'الواحة', total: 900 })]
const claim = aSubClaim({ id: 'claim', ref: '2' })

it.each<[string, FundInputs, [key: string, label: string, amount: number][]]>([
  ['a purchase', { purchases }, [['p:bought', 'وارد · الواحة', 900]]],
  [
    'a purchase delivered to the site, once',
    { purchases, ...withMoves(aSiteIssue({ purchaseId: 'bought' })) },
    [['p:bought', 'وارد · الواحة', 15_000]],
  ],
  ['no issue whose moves have not arrived', { siteIssues: [aSiteIssue()] }, []],
  [
    'goods that went back',
    withMoves(aSiteIssue({ direction: 'back', lines: goods('رمل', 'جير', 'حديد', 'طوب') })),
    [['i:issue-1', 'إرجاع مواد للمخزن: رمل، جير، حديد وغيرها', -40]],
  ],
  [
    'an expense, but no payment to a supplier',
    {
      categories: [aCategory({ id: 'haulage', name: 'نقل' })],
      expenses: [
        anExpense({ projectId, categoryId: 'haulage', note: ' ' }),
        anExpense({ id: 'paid', projectId, supplierId: 'supplier-1' }),
      ],
    },
    [['x:expense-1', 'نقل', 10_000]],
  ],
  [
    'a paid day of labour, not its wage too',
    {
      labourDays: [aLabourDay({ id: 'day', expenseId: 'wage' })],
      expenses: [anExpense({ id: 'wage', projectId, amount: 50_000 })],
    },
    [['l:day', 'يومية علي', 50_000]],
  ],
  [
    'an advance',
    { payroll: [aPayrollEntry({ projectId, kind: 'advance', amount: 70 })] },
    [['r:payroll-1', 'سلفة · خالد', 70]],
  ],
  [
    'half a day of a hired machine, and nothing of an own one',
    { equipmentDays: [anEquipmentDay({ id: 'hired', share: 0.5 }), anEquipmentDay({ owned: true })] },
    [['e:hired', 'حفارة (نصف يوم)', 150_000]],
  ],
  [
    'a claim while its bill stands',
    {
      subClaims: [claim, aSubClaim()],
      entries: [aBillFor(claim)],
      suppliers: [aSupplier({ name: 'النور' })],
    },
    [['s:claim', 'مستخلص مقاول فرعي · النور رقم 2', 10_000]],
  ],
])('shows the client %s', (_, inputs, lines) => {
  // Date and kind are not compared here.
  expect(fundCostLines(projectId, inputs).map(({ key, label, amount }) => [key, label, amount])).toEqual(
    lines,
  )
})

// Billed amounts are summed per key before comparing: 100 and 20 for a deleted cost give one
// reversal of -120, while 100 and -100 cancel out, so a restored cost is billed whole again under
// its plain label.
it.each([
  { cost: 'never billed', now: 100, billed: [], pending: [['نقل', 100]] },
  { cost: 'billed as it is', now: 100, billed: [100], pending: [] },
  { cost: 'lowered since', now: 90, billed: [100], pending: [['نقل (فرق تعديل)', -10]] },
  { cost: 'corrected, then deleted', billed: [100, 20], pending: [['حُذف بعد الكشف: نقل', -120]] },
  { cost: 'deleted and reversed', billed: [100, -100], pending: [] },
  { cost: 'reversed, then restored', now: 100, billed: [100, -100], pending: [['نقل', 100]] },
])('has $pending pending of a cost $cost', ({ now, billed, pending }) => {
  const statements = billed.map((amount) => ({ lines: [aFundLine({ amount })] }))
  // Without `now` the cost no longer exists, so only reversals can come out.
  const lines = pendingLines(now ? [aFundLine({ amount: now })] : [], statements)
  expect(lines.map(({ label, amount }) => [label, amount])).toEqual(pending)
})
