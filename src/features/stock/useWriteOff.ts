import { useState } from 'react'

import { writeOffStock } from '@/books/stock/writeOffs'
import { inPacks } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import type { RecordId } from '@/core/records/record'
import { looseQty } from '@/core/stock/batches'
import { batchRow } from '@/core/stock/expiryWords'
import type { WriteOffKind } from '@/core/stock/stockMove'
import { parseQty } from '@/core/values/typedNumbers'
import type { Quantity } from '@/core/values/units'
import { useLiveBatches } from '@/store/views/batches'
import { useCurrentDay } from '@/store/views/currentDay'
import { useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { refusalText } from '@/ui/notices/refusals'
import type { WrittenOff } from './expiry/WriteOffUndo'
import { useDevices } from './useDevices'

/** What the sheet begins with. */
export type WriteOffStart = {
  readonly batchId?: RecordId
  /** Taken as typed: it stays when another batch is chosen. */
  readonly qty?: Quantity
  readonly kind?: WriteOffKind
}

/** Goods of a product that can be written off together. */
type Source = {
  /** A batch's id, or empty for the stock that no batch accounts for. */
  readonly value: RecordId
  readonly label: string
  readonly available: Quantity
}

const NO_BATCH = ''

type WriteOffFields = {
  readonly sourceId: RecordId
  /** Absent while it is all that there is. */
  readonly qty: string | undefined
  readonly kind: WriteOffKind
  readonly note: string
}

export function useWriteOff(
  product: Product,
  start: WriteOffStart,
  onDone: (writtenOff: WrittenOff) => void,
) {
  const current = useSources(product)
  // What is written off must not vanish from the form before the sheet has left.
  const [held, setHeld] = useState<readonly Source[]>()
  const sources = held ?? current
  const { fields, type, id } = useTypedFields<WriteOffFields>(
    () => ({
      sourceId: startingSource(sources, start.batchId),
      qty: start.qty === undefined ? undefined : String(start.qty),
      kind: start.kind ?? 'damaged',
      note: '',
    }),
    `write-off ${product.id} ${start.batchId}`,
  )
  const { sourceId, kind, note } = fields
  const { isBusy, error, submit } = useSubmit((failure) => refusalText(failure, 'تعذّر الإتلاف. حاول مجددًا.'))

  const devices = useDevices(product)
  const units = devices?.chosen
  const inSource = sources.find(({ value }) => value === sourceId)?.available ?? 0
  const available = devices ? Math.min(inSource, devices.withoutNumber) : inSource
  const qtyText = fields.qty ?? String(available)
  // Chosen devices are counted already, and where all have numbers there is nothing else to count.
  const asksQty = !units?.length && (!devices || devices.withoutNumber > 0)
  const qty = asksQty ? parseQty(qtyText) : (units?.length ?? 0)
  const lacksNumbers = asksQty && devices && qty > available

  const save = () =>
    submit(async () => {
      setHeld(sources)
      const batchId = sourceId || undefined
      try {
        await writeOffStock({ id, productId: product.id, qty, kind, batchId, note, units })
      } catch (failure) {
        setHeld(undefined)
        throw failure
      }
      onDone({ message: `أُتلف ${inPacks(qty, product)} من «${product.name}»`, moveIds: [id] })
    })

  return {
    sources,
    sourceId,
    setSourceId: (chosen: RecordId) => type({ sourceId: chosen }),
    /** One kind of goods without a date leaves nothing to choose. */
    asksSource: sources.length > 1 || sourceId !== NO_BATCH,
    devices,
    asksQty,
    available,
    qtyText,
    setQtyText: (text: string) => type({ qty: text }),
    kind,
    setKind: (chosen: WriteOffKind) => type({ kind: chosen }),
    note,
    setNote: (text: string) => type({ note: text }),
    isReady: qty > 0 && !lacksNumbers,
    isBusy,
    error: lacksNumbers ? 'لهذه القطع أرقام. اختر الأجهزة المُتلَفة.' : error,
    save,
  }
}

/** The batches that hold stock, the soonest to expire first, and last what has no date. */
function useSources(product: Product): readonly Source[] {
  const today = useCurrentDay()
  const dateFormat = useSetting('dateFormat')
  const live = useLiveBatches(product.id)
  const loose = looseQty(product, live)
  const batches = live.map(({ batch, left }) => ({
    value: batch.id,
    label: batchRow(batch, left, product, dateFormat, today),
    available: left,
  }))
  if (loose <= 0) return batches
  const label = `بدون تاريخ انتهاء · ${inPacks(loose, product)}`
  return [...batches, { value: NO_BATCH, label, available: loose }]
}

function startingSource(sources: readonly Source[], batchId: RecordId | undefined): RecordId {
  const asked = sources.find(({ value }) => value && value === batchId)
  return (asked ?? sources[0])?.value ?? NO_BATCH
}
