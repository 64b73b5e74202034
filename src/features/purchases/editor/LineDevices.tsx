import { useState } from 'react'

import { groupedBy, NO_ROWS } from '@/core/records/lists'
import { normalizeSerial, type SerialUnit } from '@/core/stock/serials'
import { roundHalfUp } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { SerialEntries } from '@/features/stock/serials/SerialEntries'
import { type SerialEntry, withNumber } from '@/features/stock/serials/serialEntries'
import { getData, useData } from '@/store/state/snapshot'
import { CameraScan, type ScanOutcome } from '@/ui/scanner/CameraScan'
import { scanFeedback } from '@/ui/scanner/scanFeedback'
import { useFormValue, useHeldForm } from './heldForm'
import { registeredOn, scannedNumberProblem, withSerials } from './numberedLines'
import { billDecimals } from './purchaseForm'
import type { PurchaseFormLine } from './purchaseLine'
import type { LineActions } from './useLineEditing'

const unitsByPurchase = groupedBy(({ purchaseId }: SerialUnit) => purchaseId)

/** The numbers of the devices that one line has brought, typed or scanned. */
export function LineDevices({ line, actions }: { line: PurchaseFormLine; actions: LineActions }) {
  const held = useHeldForm()
  const { id } = held.get()
  const registered = useData(({ serialUnits }) => unitsByPurchase(serialUnits).get(id)) ?? NO_ROWS
  const existing = useFormValue(({ lines }) => registeredOn(line, lines, registered))
  const [isScanning, setScanning] = useState(false)
  const setSerials = (change: (serials: readonly SerialEntry[]) => readonly SerialEntry[]) =>
    actions.change(line.key, (now) =>
      withSerials(now, change(now.serials ?? NO_ROWS), existing.length, billDecimals(held.get())),
    )

  function scan(code: string): ScanOutcome {
    const problem = scannedNumberProblem(code, held.get().lines, getData().serialUnits)
    scanFeedback(problem ? 'miss' : 'ok', true)
    if (problem) return { miss: problem }
    const serial = normalizeSerial(code)
    setSerials((serials) => withNumber(serials, serial))
    return serial
  }

  return (
    <>
      <SerialEntries
        existing={existing}
        entries={line.serials ?? NO_ROWS}
        bought={roundHalfUp(parseQty(line.qty))}
        onChange={(serials) => setSerials(() => serials)}
        onScan={() => setScanning(true)}
      />
      {isScanning && (
        <CameraScan
          withSound
          title="امسح الرقم بالكاميرا"
          sub="وجّه الكاميرا إلى رقم IMEI أو الرقم التسلسلي على العلبة. كل مسح يضيف جهازًا واحدًا."
          doneLabel="تم"
          hit="أُضيف الرقم"
          onCode={scan}
          onClose={() => setScanning(false)}
        />
      )}
    </>
  )
}
