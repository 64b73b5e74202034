import { useRef, useState } from 'react'

import { openingOver } from '@/books/imports/migration/moveRecord'
import { refuseUntilLoaded } from '@/books/imports/whenLoaded'
import { goodsEntered } from '@/core/accounting/firstGoods'
import type { OpeningBalances, WrittenOpening } from '@/core/money/openingBalances'
import type { MoneyAmount } from '@/core/values/money'
import { changeSettings } from '@/features/settings/changeSettings'
import { getData } from '@/store/state/snapshot'
import { useGoodsEntered, useOpeningFigures } from '@/store/views/statements'
import { alertRefusal } from '@/ui/notices/refusals'

/** Where an amount stands in the opening figures. */
export type OpeningPlace =
  { readonly in: 'cash' | 'bank' | 'stock' } | { readonly in: 'wallets' | 'banks'; readonly id: string }

export function amountAt(opening: Partial<OpeningBalances> | undefined, place: OpeningPlace): MoneyAmount {
  return ('id' in place ? opening?.[place.in]?.[place.id] : opening?.[place.in]) ?? 0
}

function changeAt(
  opening: Partial<OpeningBalances>,
  place: OpeningPlace,
  amount: MoneyAmount,
): Partial<OpeningBalances> {
  return { [place.in]: 'id' in place ? { ...opening[place.in], [place.id]: amount } : amount }
}

/** Also where the opening figures are written down: an amount is typed with these in it. */
function enteredNow(): MoneyAmount {
  refuseUntilLoaded('catalog', 'stockMoves')
  return goodsEntered(getData()).beyond
}

type Change = (now: WrittenOpening) => Partial<WrittenOpening>

/**
 * The opening figures, and the ways to change them. Each change is saved at once. The goods are shown with those that products have
 * brought along since, or whoever writes down what is on his shelves would have these twice. So they are without those whose bill
 * was typed since.
 */
export function useOpening() {
  const opening = useOpeningFigures()
  const { beyond, ofNew } = useGoodsEntered()
  /** Several fields save themselves together when the page is left, each before the store shows the one before. */
  const lastWritten = useRef<WrittenOpening>(undefined)
  const [refusals, setRefusals] = useState(0)
  const countRefusal = () => setRefusals((count) => count + 1)

  /** Nothing where the books are still loading, of which it tells. */
  function changed(change: Change): WrittenOpening | undefined {
    try {
      const now = lastWritten.current ?? openingOver(getData().settings ?? {})
      return { ...now, ...change(now) }
    } catch (error) {
      alertRefusal(error)
      return undefined
    }
  }

  async function save(change: Change): Promise<void> {
    const next = changed(change)
    if (!next) return countRefusal()
    lastWritten.current = next
    const isSaved = await changeSettings({ opening: next })
    if (!isSaved) countRefusal()
    if (!isSaved || lastWritten.current === next) lastWritten.current = undefined
  }

  return {
    ofNew,
    opening: opening && { ...opening, stock: opening.stock + beyond },
    /** Fields drawn under another key show what is stored, and no longer what was refused. */
    refusals,
    setDate: (date: OpeningBalances['date']) => save(() => ({ date })),
    setAmount: (place: OpeningPlace, amount: MoneyAmount) =>
      save((now) => {
        if (place.in !== 'stock') return changeAt(now, place, amount)
        // Emptied, the field leaves it to the products again.
        return { stock: amount === 0 ? undefined : amount - enteredNow() }
      }),
  }
}
