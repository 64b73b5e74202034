/** The costs that are being written on the page, and the notes of those that were just written. */
import { useEffect, useRef, useState } from 'react'

import { saveProduct } from '@/books/catalogue/saveProduct'
import { applyCostToPastSales } from '@/books/sales/pastCosts'
import { NO_SUCH_PRODUCT } from '@/core/catalogue/product'
import type { RecordId } from '@/core/records/record'
import type { BackfillCount } from '@/core/reports/costBackfill'
import type { MoneyAmount } from '@/core/values/money'
import { refuseIf } from '@/core/values/refusal'
import { storedRow } from '@/store/state/snapshot'

export type CostTarget = {
  readonly productId: RecordId
  readonly name: string
  /** Its place in the list, where the note stands in its stead. */
  readonly index: number
}

export type CostFixDone = CostTarget & Pick<BackfillCount, 'documents' | 'locked'>

export type CostFixRow<Item> =
  { readonly kind: 'item'; readonly item: Item } | { readonly kind: 'done'; readonly done: CostFixDone }

type Fix = {
  /** The new cost of the product. Absent when it keeps the one that it has. */
  readonly save?: MoneyAmount
  /** The cost that its past sales get. */
  readonly apply?: MoneyAmount
}

const NOTE_STAYS_MS = 4_000

export function useCostFixes() {
  const running = useRef(new Set<RecordId>())
  const timers = useRef(new Map<RecordId, ReturnType<typeof setTimeout>>())
  const [busy, setBusy] = useState<readonly RecordId[]>([])
  const [notes, setNotes] = useState<readonly CostFixDone[]>([])

  useEffect(() => {
    const started = timers.current
    return () => {
      for (const timer of started.values()) clearTimeout(timer)
    }
  }, [])

  const dropNote = (id: RecordId) => setNotes((all) => all.filter(({ productId }) => productId !== id))

  function note(done: CostFixDone): void {
    clearTimeout(timers.current.get(done.productId))
    dropNote(done.productId)
    setNotes((all) => [...all, done])
    timers.current.set(
      done.productId,
      setTimeout(() => dropNote(done.productId), NOTE_STAYS_MS),
    )
  }

  /** Does nothing for a product that is being written already. */
  async function run(target: CostTarget, { save, apply }: Fix): Promise<void> {
    const { productId, name } = target
    if (running.current.has(productId)) return
    running.current.add(productId)
    setBusy([...running.current])
    try {
      // Deleted while the question was open, it would come back with nothing but a cost.
      refuseIf(storedRow('catalog', productId) ? null : NO_SUCH_PRODUCT)
      if (save !== undefined) {
        await saveProduct({ id: productId, name, costPrice: save, costsNothing: save === 0 })
        // Its sales have what they lacked, and it leaves the list.
        if (save === 0) note({ ...target, documents: 0, locked: 0 })
      }
      if (apply) note({ ...target, ...(await applyCostToPastSales(productId, apply)) })
    } finally {
      running.current.delete(productId)
      setBusy([...running.current])
    }
  }

  /** What is left to fix, with each note in the place of its product. */
  function rows<Item extends CostTarget>(uncosted: readonly Item[]): CostFixRow<Item>[] {
    const isNoted = new Set(notes.map(({ productId }) => productId))
    const list: CostFixRow<Item>[] = uncosted
      .filter(({ productId }) => !isNoted.has(productId))
      .map((item) => ({ kind: 'item', item }))
    for (const done of [...notes].sort((a, b) => a.index - b.index))
      list.splice(done.index, 0, { kind: 'done', done })
    return list
  }

  return { run, rows, isBusy: (id: RecordId) => busy.includes(id), anyBusy: busy.length > 0 }
}

export type CostFixes = ReturnType<typeof useCostFixes>
