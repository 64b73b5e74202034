import type { RecordId } from '@/core/records/record'
import { normalizeSerial } from '@/core/stock/serials'
import { getData } from '@/store/state/snapshot'
import { useUnbilledUnit } from '@/store/views/serialUnits'
import { CameraScan, type ScanOutcome } from '@/ui/scanner/CameraScan'
import { scanFeedback } from '@/ui/scanner/scanFeedback'
import { type SerialEntry, scannedNumberProblem } from './serialEntries'

type SerialScanProps = {
  /** Those typed or scanned until now: a reader's codes come faster than a form is drawn. */
  entriesNow: () => readonly SerialEntry[]
  /** The product, on a bill: that may have brought devices which were numbered on the shelf. */
  billed?: RecordId
  /** Ends the sentence that tells of a number twice. */
  where?: string
  onNumber: (serial: string) => void
  onClose: () => void
}

/** The camera that reads the numbers of devices, one after another. */
export function SerialScan({ entriesNow, billed = '', where, onNumber, onClose }: SerialScanProps) {
  const scan = (code: string): ScanOutcome => {
    const known = useUnbilledUnit.read(billed, code)
    const registered = getData().serialUnits?.filter((unit) => unit !== known)
    const problem = scannedNumberProblem(code, entriesNow(), registered, where)
    scanFeedback(problem ? 'miss' : 'ok', true)
    if (problem) return { miss: problem }
    const serial = normalizeSerial(code)
    onNumber(serial)
    return serial
  }
  return (
    <CameraScan
      withSound
      title="امسح الرقم بالكاميرا"
      sub="وجّه الكاميرا إلى رقم IMEI أو الرقم التسلسلي على العلبة. كل مسح يضيف جهازًا واحدًا."
      doneLabel="تم"
      missing="تعذّر قراءة الرقم"
      hit="أُضيف الرقم"
      onCode={scan}
      onClose={onClose}
    />
  )
}
