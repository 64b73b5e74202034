/*
 * Checks the draft of the next statement: its invoice lines, its fee label, how the total splits
 * between the client's credit and what he owes, and why it may be refused. Most cases go through
 * `draftOf`, which overrides computed figures to set up one situation. The last test instead
 * issues a run of statements, feeding each draft back into the books as invoice, payment and
 * statement, and compares the recomputed fund with the draft's forecast.
 */
import fc from 'fast-check'

import { anExpense } from '@/core/money/testing/fixtures'
import type { ContractTerms } from '@/core/projects/contract/contract'
import { aContract, aFundLine, aFundStatement, aProject, fundedWith } from '@/core/projects/testing/fixtures'
import { anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import type { FundInputs } from './fundCostLines'
import { type DraftOptions, statementDraft } from './fundDraft'
import { type FundFigures, fundFigures } from './fundFigures'

/**
 * The 60,000 serves twice: as the value a fixed fee is spread over, and as the agreed price when
 * the contract earns by price.
 */
const project = aProject({ funding: 'client', contractValue: 60_000 })

function draftOf(
  terms: Partial<ContractTerms>,
  spend: number,
  options?: Partial<DraftOptions>,
  standing?: Partial<FundFigures>,
) {
  // `standing` comes last so that it wins, but figures derived from the overridden ones, such as
  // `left`, are not recomputed.
  const figures = {
    ...fundFigures(project, aContract(terms), {}),
    pending: [aFundLine({ amount: spend })],
    ...standing,
  }
  return statementDraft(project, figures, { spendable: 0, ...options })
}

const fixedFee = { earn: 'fee', fee: 6_000 } as const
const agreedPrice = { earn: 'price' } as const

// Spending 10,000 of 60,000 bills 6,000 × 10,000 / 60,000 = 1,000 of the fixed fee. A typed part
// wins even over `final`, so 0 bills nothing, and 9,000 is cut to the 6,000 left. For a price,
// 60,000 - 48,000 - 10,000 leaves 2,000, billed only at the end, whereas 55,000 already billed
// gives -5,000 at once.
it.each([
  { bills: 'a percent', terms: { earn: 'pct', feePct: 10 }, lines: [['أتعاب 10% على المصروفات', 1_000]] },
  { bills: 'a share of the fee', terms: fixedFee, lines: [['أتعاب ثابتة (جزء)', 1_000]] },
  { bills: 'no fee that waits for the end', terms: { ...fixedFee, feeWhen: 'end' }, lines: [] },
  { bills: 'no fee where 0 is typed', terms: fixedFee, options: { feePart: 0, final: true }, lines: [] },
  {
    bills: 'the rest of the fee at the end',
    terms: fixedFee,
    options: { final: true },
    standing: { feeFixedBilled: 2_000 },
    lines: [['أتعاب ثابتة (الباقي منها)', 4_000]],
  },
  {
    bills: 'no more than the fee, whatever is typed',
    terms: fixedFee,
    options: { feePart: 9_000 },
    lines: [['أتعاب ثابتة (الباقي منها)', 6_000]],
  },
  { bills: 'no margin on the way', terms: agreedPrice, standing: { spentBilled: 48_000 }, lines: [] },
  {
    bills: 'the margin at the end',
    terms: agreedPrice,
    options: { final: true },
    standing: { spentBilled: 48_000 },
    lines: [['باقي السعر المتفق عليه', 2_000]],
  },
  {
    bills: 'nothing past the price',
    terms: agreedPrice,
    standing: { spentBilled: 55_000 },
    lines: [['يخصم: ما زاد على السعر المتفق عليه', -5_000]],
  },
] as const)('bills $bills', ({ terms, options, standing, lines }) => {
  const { items } = draftOf(terms, 10_000, options, standing)
  // Lines of zero are dropped from the invoice, so an empty `lines` means the cost line stands
  // alone.
  expect(items.map(({ name, unitPrice }) => [name, unitPrice])).toEqual([
    ['مصاريف أخرى حسب الكشف رقم 1', 10_000],
    ...lines,
  ])
})

it('names both fees together', () => {
  expect(draftOf({ earn: 'both', feePct: 7.5, fee: 6_000 }, 10_000).feeLabel).toBe(
    'أتعاب 7.5% على المصروفات وأتعاب ثابتة',
  )
})

// The fund still holds 5,000 - 4,500 = 500. Credit is the smaller of that and `spendable`, and not
// below 0, so 800 pays 500 and leaves 700 of the 1,200 owed.
it.each([
  { spendable: 800, fromCredit: 500, owes: 700 },
  { spendable: 200, fromCredit: 200, owes: 1_000 },
  { spendable: -50, fromCredit: 0, owes: 1_200 },
])('pays from what the fund holds, within a credit of $spendable', ({ spendable, ...paid }) => {
  expect(draftOf({}, 1_200, { spendable }, { received: 5_000, settled: 4_500 })).toMatchObject(paid)
})

it('cannot be issued below zero, or under a price that nobody set', () => {
  expect(draftOf({}, -300)).toMatchObject({
    fromCredit: 0,
    owes: 0,
    problem: expect.stringContaining('التصحيحات أكبر'),
  })
  // Nothing is pending here and the total is 0, so the message can come only from the missing
  // price.
  const unpriced = fundFigures(aProject(), aContract(agreedPrice), {})
  expect(statementDraft({}, unpriced, { spendable: 0 }).problem).toBe(
    'اكتب السعر المتفق عليه في ملف المشروع أولًا.',
  )
})

it('leaves the fund as it foretold, statement after statement, however the costs are edited between', () => {
  const amount = fc.integer({ min: 0, max: 40_000 })
  const terms = fc.record({
    earn: fc.constantFrom('pct', 'fee', 'both', 'price', 'none'),
    feePct: fc.integer({ min: 1, max: 30 }),
    fee: amount,
  })
  const costsOverTime = fc.array(fc.array(amount, { maxLength: 4 }), { maxLength: 5 })

  fc.assert(
    fc.property(terms, amount, costsOverTime, (agreed, received, history) => {
      let inputs: FundInputs = fundedWith({ amount: received })
      const figures = () => fundFigures(project, aContract(agreed), inputs)

      for (const costs of history) {
        // Ids follow the position in the list, so a later round with another amount edits a cost,
        // and a shorter list deletes one.
        const expenses = costs.map((cost, at) =>
          anExpense({ id: `cost-${at}`, projectId: project.id, amount: cost }),
        )
        inputs = { ...inputs, expenses }
        const draft = statementDraft(project, figures(), { spendable: received })
        // A round with nothing to collect issues no statement; its differences stay pending and
        // are carried into the next draft.
        if (draft.total <= 0) continue

        const { number, lines, fee, feePart, margin } = draft
        const invoice = anInvoice({ id: `invoice-${number}`, projectId: project.id, items: draft.items })
        // The part paid from credit ends up in `settled` and the rest in `owedOnStatements`, so
        // the split itself does not change `left`.
        const payment = aPayment({ invoiceId: invoice.id, amount: draft.fromCredit, fromBalance: true })
        const statement = aFundStatement({ number, lines, fee, feePart, margin, invoiceId: invoice.id })
        const { invoices = [], payments = [], statements = [] } = inputs
        inputs = {
          ...inputs,
          invoices: [...invoices, invoice],
          payments: [...payments, payment],
          statements: [...statements, statement],
        }

        expect(invoice.total).toBe(draft.total)
        // `figures` reads the reassigned `inputs`, so this compares the fund after issuing with
        // what the draft promised before it.
        expect(figures()).toMatchObject({ pending: [], left: draft.leftAfter, spentBilled: figures().spent })
      }
    }),
  )
})
