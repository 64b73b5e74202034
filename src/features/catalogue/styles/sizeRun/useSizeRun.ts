/*
 * Holds a delivery of one style as it is typed, works out its costs and total, and either saves it
 * or hands it on to the bill form. The chosen style gives the cells, the cells give the last
 * costs, and the typed texts are joined to both in `received`, which feeds the totals, the
 * question about found goods and both ways out. A save waits for the answer to that question, then
 * checks, writes and leaves.
 */
import { router } from 'expo-router'
import { useMemo } from 'react'

import { receiveSizeRun } from '@/books/catalogue/styles/receiveSizeRun'
import type { Product } from '@/core/catalogue/product'
import { type StyleCell, styleCells } from '@/core/catalogue/styleStock'
import type { ProductStyle } from '@/core/catalogue/styles'
import { asBilled } from '@/core/purchases/asBilled'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { isoDay } from '@/core/values/days'
import { lineTotal, parseUnitCost } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { USUAL_TENDER, useTender } from '@/features/parties/useTender'
import { beginBill } from '@/features/purchases/editor/begunBill'
import type { BillSupplier } from '@/features/purchases/editor/purchaseForm'
import { useData } from '@/store/state/snapshot'
import { useSetting } from '@/store/views/settings'
import { useKeptForm } from '@/ui/forms/useKeptForm'
import { useOpenForm } from '@/ui/forms/useNewDay'
import { useSubmit } from '@/ui/forms/useSubmit'
import { haptic } from '@/ui/motion/haptic'
import { refusalText } from '@/ui/notices/refusals'
import { goBack } from '@/ui/page/goBack'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { type Quantities, spreadOver } from './sizeRunForm'
import { useFoundSizes } from './useFoundSizes'

const SOME_UNPRICED =
  'بعض هذه المقاسات بلا تكلفة سابقة. اكتب سعر القطعة إن كان واحدًا للكل، أو أكملها في فاتورة شراء لتكتب لكل مقاس سعره.'

/**
 * A function and not a constant, so that the date is taken when the form is opened and not when
 * the module is loaded.
 */
const blankForm = (styleId: RecordId) => ({
  styleId,
  quantities: {} as Quantities,
  pieces: '',
  price: '',
  supplier: undefined as BillSupplier | undefined,
  paidNow: true,
  date: isoDay(),
  isFound: undefined as boolean | undefined,
  /** How often the save has waited for him to say it. */
  waits: 0,
  ...USUAL_TENDER,
})

/** What one of each size was billed at last. Those of which nobody knows it are missing. */
function useLastCosts(cells: readonly StyleCell[], supplierId: RecordId | undefined) {
  const purchases = useData((books) => books.purchases)
  const stockMoves = useData((books) => books.stockMoves)
  return useMemo(() => {
    const billed = cells.map(({ product }) => asBilled(product, supplierId, { purchases, stockMoves }))
    return new Map(billed.flatMap(({ id, costPrice }) => (costPrice > 0 ? [[id, costPrice]] : [])))
  }, [cells, supplierId, purchases, stockMoves])
}

/** A delivery by sizes as it is typed, what it comes to, and its saving. */
export function useSizeRun(list: readonly ProductStyle[], products: readonly Product[], openedFor = '') {
  const decimals = useSetting('decimals')
  const { opening, form, setForm } = useOpenForm(() => blankForm(openedFor))
  const change = (changed: Partial<typeof form>) => setForm((before) => ({ ...before, ...changed }))
  // The same for a second press, which receives nothing more.
  const givenId = useKeptForm(`size run ${openedFor}`, form, opening, change)
  const tender = useTender('out', form, change, { asksDrawer: true })
  const { isBusy, error, setError, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر تسجيل الوارد. حاول مجددًا.'),
  )

  const style = list.find(({ id }) => id === form.styleId)
  // Kept between keystrokes, as a new array on each render would make `useLastCosts` look up all
  // its costs again.
  const cells = useMemo(() => (style ? styleCells(style, products) : NO_ROWS), [style, products])
  const lastCosts = useLastCosts(cells, form.supplier?.id)
  // One digit is enough, so "0" counts as a typed price while "." leaves each size at its last
  // cost.
  const isPriced = /\d/.test(form.price)
  const typedCost = isPriced ? parseUnitCost(form.price, decimals, ...lastCosts.values()) : undefined
  // One row for each cell, even without pieces. A typed price goes before the last cost, and
  // `unitCost` is undefined only where neither is known.
  const received = cells.map((cell) => ({
    ...cell,
    qty: parseQty(form.quantities[cell.productId]),
    unitCost: typedCost ?? lastCosts.get(cell.productId),
  }))
  const { foundAt, question } = useFoundSizes({ ...form, id: givenId }, received)
  // A size of unknown cost adds 0.
  const total = sumOf(received, ({ qty, unitCost = 0 }) => lineTotal(unitCost, qty, decimals))
  const isTyped = isPriced || Object.values(form.quantities).some(Boolean)
  const leave = useLeaveQuestion(isTyped)

  const save = () => {
    // The answer decides the `foundAt` of the lines, so nothing is written before it. False is an
    // answer too; only undefined holds the save back.
    if (question && question.isFound === undefined) {
      haptic.warning()
      return change({ waits: form.waits + 1 })
    }
    return submit(async () => {
      if (!style) return setError('اختر الصنف.')
      // One price typed for the sake of a new size would be that of all the others, too.
      const isNewAmongOthers = received.some(({ qty, unitCost }) => qty > 0 && unitCost === undefined)
      // If S was last billed at 50 and M never, 3 pieces of M without a typed price are refused.
      // Where no size has a last cost, there are no differing costs for one price to override, and
      // the save goes on.
      if (isNewAmongOthers && lastCosts.size > 0) return setError(SOME_UNPRICED)
      const { date, supplier, paidNow } = form
      await receiveSizeRun({
        givenId,
        styleId: style.id,
        cells: received.map(({ productId, qty, unitCost }) => ({
          productId,
          qty,
          unitCost,
          foundAt: foundAt.get(productId),
        })),
        date,
        ...(supplier?.isNew ? { newSupplier: supplier } : { supplierId: supplier?.id }),
        ...(supplier && { paid: paidNow ? total : 0 }),
        method: tender.method,
        bankAccountId: tender.bankAccountId,
        drawerOf: tender.drawerOf,
      })
      // Comes after the awaited write, so a failed save leaves him on the form.
      leave(goBack)
    })
  }

  /** The bill's own form asks for all that this one lacks. */
  const goOnInBill = () => {
    const { price: cost, isFound, date, supplier, bankAccountId, drawerOf } = form
    const { method } = tender
    // Nobody was asked how to pay a supplier who is only chosen there.
    const paidInFull = supplier !== undefined && form.paidNow
    // Sizes without pieces stay behind. The cost is passed for all only if it was typed; otherwise
    // the goods bring their own `unitCost`.
    const begun = beginBill({
      goods: received.filter(({ qty }) => qty > 0),
      each: { ...(isPriced && { cost }), isFound },
      terms: { date, supplier, isSupplierCleared: !supplier, paidInFull, method, bankAccountId, drawerOf },
    })
    // Replaces this screen, so that going back from the bill doesn't lead to the same delivery
    // again.
    leave(() => router.replace({ pathname: '/purchase', params: { begun } }))
  }

  return {
    form,
    change,
    tender,
    style,
    cells,
    lastCosts,
    pieces: sumOf(received, ({ qty }) => qty),
    total,
    foundQuestion: question,
    // The quantities are kept by product, so those of the former style mean nothing here. Price,
    // supplier and date stay.
    chooseStyle: (id: RecordId) => change({ styleId: id, quantities: {}, isFound: undefined, waits: 0 }),
    // Overwrites the quantities typed by hand.
    spread: () => style && change({ quantities: spreadOver(parseQty(form.pieces), style, cells) }),
    isBusy,
    error,
    save,
    goOnInBill,
  }
}
