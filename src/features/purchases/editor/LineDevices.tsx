/*
 * Takes the device numbers of one bill line, typed in a list or scanned in a sheet, and shows
 * beside them those already registered for it. New numbers live on the line in the form, while
 * registered ones come from the stored register and are corrected there. After either kind of
 * change the quantity is brought into step with the numbers.
 */
import { useState } from 'react'

import { devicesByBill } from '@/core/purchases/billedDevices'
import { NO_ROWS } from '@/core/records/lists'
import type { SerialUnit } from '@/core/stock/serials'
import { roundHalfUp } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { useMayManageCatalogue } from '@/features/catalogue/useMayManageCatalogue'
import { UnitForm } from '@/features/repairs/devices/UnitForm'
import { SerialEntries } from '@/features/stock/serials/SerialEntries'
import { SerialScan } from '@/features/stock/serials/SerialScan'
import { type SerialEntry, withNumber } from '@/features/stock/serials/serialEntries'
import { useData } from '@/store/state/snapshot'
import { useFormValue, useHeldForm } from './heldForm'
import { countedByNumbers, registeredOn, withSerials } from './numberedLines'
import { billDecimals } from './purchaseForm'
import type { PurchaseFormLine } from './purchaseLine'
import type { LineActions } from './useLineEditing'

/** The numbers of the devices that one line has brought, typed or scanned. */
export function LineDevices({ line, actions }: { line: PurchaseFormLine; actions: LineActions }) {
  const held = useHeldForm()
  const { id } = held.get()
  // Where the register has nothing under this bill's id, as with a new bill, the shared empty list
  // stands in.
  const registered = useData(({ serialUnits }) => devicesByBill(serialUnits).get(id)) ?? NO_ROWS
  const existing = useFormValue(({ lines }) => registeredOn(line, lines, registered))
  const [isScanning, setScanning] = useState(false)
  const { onCorrect, correcting } = useCorrecting()
  // Takes a function and not a list, so that a scanned number is added to what the line holds at
  // that moment, even if the last draw is older. The registered devices are passed as a count, for
  // they belong to the line too but are not among its typed numbers.
  const setSerials = (change: (serials: readonly SerialEntry[]) => readonly SerialEntry[]) =>
    actions.change(line.key, (now) =>
      withSerials(now, change(now.serials ?? NO_ROWS), existing.length, billDecimals(held.get())),
    )

  // Gathers the typed numbers of the whole bill, not of this line alone, and reads the form at
  // each call, so the open scanner gets those it has just added as well.
  const typedNow = () => held.get().lines.flatMap(({ serials = NO_ROWS }) => serials)

  return (
    <>
      <SerialEntries
        existing={existing}
        onCorrect={onCorrect}
        entries={line.serials ?? NO_ROWS}
        bought={roundHalfUp(parseQty(line.qty))}
        onChange={(serials) => setSerials(() => serials)}
        onScan={() => setScanning(true)}
      />
      {isScanning && (
        <SerialScan
          entriesNow={typedNow}
          billed={line.productId}
          where=" في هذه الفاتورة"
          onNumber={(serial) => setSerials((serials) => withNumber(serials, serial))}
          onClose={() => setScanning(false)}
        />
      )}
      {correcting}
    </>
  )
}

/** A registered number is put right in the register, in a sheet over the bill. */
function useCorrecting() {
  const held = useHeldForm()
  const mayManage = useMayManageCatalogue()
  const [unit, setUnit] = useState<SerialUnit>()
  const done = () => {
    // Lets go of the unit before the recount, which goes over the whole form and not just this
    // line.
    setUnit(undefined)
    // It may have been taken out of the register.
    held.set(countedByNumbers(held.get()))
  }
  // Without the right to manage the catalogue there is no onCorrect, so no unit can be set and the
  // form is never drawn.
  return {
    onCorrect: mayManage ? setUnit : undefined,
    correcting: unit && <UnitForm unit={unit} onDone={done} />,
  }
}
