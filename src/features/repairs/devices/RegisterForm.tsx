/*
 * Renders a sheet that collects serial numbers for one product's devices and hands the filled ones
 * to receiveUnits. The chosen product decides how much room is left, and without room the entry
 * fields are not shown and the form counts as incomplete. Entries live in useEntries, which the
 * typed fields and the scanner both write to, and useKeptTyping puts kept typing back through the
 * same setters.
 */
import { useMemo, useRef, useState } from 'react'

import { receiveUnits } from '@/books/stock/serialUnits'
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { DEVICE } from '@/core/repairs/words'
import { shelfRoom, type UnitStates } from '@/core/stock/unitStates'
import { countedSubject } from '@/core/values/counted'
import { SerialEntries } from '@/features/stock/serials/SerialEntries'
import { SerialScan } from '@/features/stock/serials/SerialScan'
import {
  blankEntry,
  filledEntries,
  isFilled,
  type SerialEntry,
  withNumber,
} from '@/features/stock/serials/serialEntries'
import { useKeptTyping } from '@/ui/forms/useKeptForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { Picker } from '@/ui/pickers/Picker'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type RegisterFormProps = {
  /** Those that are sold by their numbers. */
  products: readonly Product[]
  states: UnitStates
  /** The product to begin with. */
  start: RecordId
  onDone: () => void
}

/** Gives numbers to devices that stand on the shelf already. */
export function RegisterForm({ products, states, start, onDone }: RegisterFormProps) {
  const { c } = useTheme()
  const [productId, setProductId] = useState(start)
  const { entries, setEntries, entriesNow, add } = useEntries()
  const [isScanning, setScanning] = useState(false)
  const saving = useSubmit()
  const product = products.find(({ id }) => id === productId)
  // A productId that is not among products counts as no room, so the form stays incomplete rather
  // than failing.
  const room = product ? shelfRoom(product, states) : 0
  const isTyped = entries.some(isFilled)
  // Undefined while no entry is filled, so a change of product alone is not handed over as typing.
  // The memo keeps the same object until one of its inputs changes.
  const typed = useMemo(() => (isTyped ? { productId, entries } : undefined), [isTyped, productId, entries])
  useKeptTyping(`device numbers ${start}`, typed, (kept) => {
    setProductId(kept.productId)
    setEntries(kept.entries)
  })

  const save = () =>
    saving.submit(async () => {
      // Blank rows are filtered out here. If this call rejects, onDone is not reached and the
      // entries stay as they are.
      await receiveUnits({ productId, entries: filledEntries(entries) })
      onDone()
    })

  return (
    <FormSheet
      title="سجّل أجهزة موجودة في المخزون"
      action="احفظ الأرقام"
      saving={saving}
      incomplete={room === 0 || !isTyped}
      isTyped={isTyped}
      onSave={save}
      onClose={onDone}
    >
      <Picker
        label="الصنف"
        flow={false}
        value={productId}
        options={products.map(({ id, name }) => ({ value: id, label: name }))}
        onChange={(id) => {
          // An error from the last attempt may concern the previous product, so it goes when
          // another is picked. The entries themselves are kept.
          saving.setError(undefined)
          setProductId(id)
        }}
      />
      <Text size={13} tone={room > 0 ? c.inkSoft : c.warn}>
        {room > 0
          ? `في المخزون ${countedSubject(room, DEVICE)} من هذا الصنف دون أرقام.`
          : 'كل ما في المخزون من هذا الصنف له أرقام. الأجهزة الجديدة تُستلم بفاتورة شراء.'}
      </Text>
      {room > 0 && (
        <SerialEntries
          existing={NO_ROWS}
          entries={entries}
          bought={room}
          onChange={setEntries}
          onScan={() => setScanning(true)}
        />
      )}
      {isScanning && <SerialScan entriesNow={entriesNow} onNumber={add} onClose={() => setScanning(false)} />}
    </FormSheet>
  )
}

/** A reader's codes come faster than the form is drawn, so each is judged against all that came before. */
function useEntries() {
  // The state draws the rows, while the ref beside it holds the newest list at once. Both change
  // only through setEntries, which keeps them from drifting apart.
  const [entries, draw] = useState<readonly SerialEntry[]>(() => [blankEntry()])
  const current = useRef(entries)
  const setEntries = (next: readonly SerialEntry[]) => {
    current.current = next
    draw(next)
  }
  return {
    entries,
    setEntries,
    // Reads the ref, not the drawn entries. If two codes arrive before a redraw, the second is
    // added to a list that already holds the first; with the drawn entries it would overwrite it.
    entriesNow: () => current.current,
    add: (serial: string) => setEntries(withNumber(current.current, serial)),
  }
}
