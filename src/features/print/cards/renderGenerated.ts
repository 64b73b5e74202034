/** Makes the document that a card of the assistant offers, at the tap, and hands it to the user as a file. */
import { DocumentError } from '@/core/attachments/documentErrors'
import type { PartyKind } from '@/core/parties/partyEntry'
import { statementLines } from '@/core/parties/statementPeriod'
import type { RecordId } from '@/core/records/record'
import type { ReportArgs } from '@/core/reports/reportView'
import type { CapabilitySet } from '@/core/team/capabilities'
import { isoDay } from '@/core/values/days'
import type { DayWindow } from '@/core/values/periods'
import { LedgerRefusal } from '@/core/values/refusal'
import { accountOf, owedInForeignMoney } from '@/features/parties/statement/useStatement'
import { invoicePrintJob, invoicesFileJob } from '@/features/print/invoiceJobs'
import { shareReportPdf } from '@/features/print/reportJobs'
import type { PrintJob } from '@/features/print/resolvePrint'
import { shareJob } from '@/features/print/shareJob'
import { statementJob } from '@/features/print/statementJobs'
import { withMarks } from '@/features/print/withMarks'
import { currentContext } from '@/features/reports/currentContext'
import { isRefusal } from '@/features/reports/kit'
import { buildReport } from '@/features/reports/registry'
import { exportWorkbook } from '@/features/reports/workbook/exportWorkbook'
import { getData } from '@/store/state/snapshot'
import { useHeld, useSupplierHeld } from '@/store/views/holds'
import { useCustomerLedger, useSupplierLedger } from '@/store/views/parties'

/** What a card keeps of a document that is not made yet. */
export type GeneratedDocument =
  | { readonly type: 'invoice'; readonly id: RecordId }
  | { readonly type: 'invoices'; readonly ids: readonly RecordId[]; readonly title: string }
  | (DayWindow & { readonly type: 'statement'; readonly party: PartyKind; readonly partyId: RecordId })
  | { readonly type: 'report'; readonly args: ReportArgs }
  | (DayWindow & { readonly type: 'export'; readonly sheets: readonly string[]; readonly title: string })

type Statement = Extract<GeneratedDocument, { type: 'statement' }>
type Export = Extract<GeneratedDocument, { type: 'export' }>

/**
 * Ends when the document was handed over. What can't be made is a `DocumentError`. A card may be stored text of another
 * version, so nothing is taken for granted that its type alone promises.
 */
export async function renderGenerated(wanted: GeneratedDocument, can: CapabilitySet): Promise<void> {
  const { settings, isComplete } = getData()
  if (wanted.type === 'export') return shareExport(wanted, can)
  // Half an account has a wrong balance.
  if (!settings || !isComplete) throw new DocumentError('offline')
  if (wanted.type === 'report') {
    const report = buildReport({ ...wanted.args, use: 'show' }, currentContext(can), { full: true })
    if (isRefusal(report)) throw new DocumentError('forbidden')
    return shareReportPdf(report.view, settings)
  }

  const job = await withMarks(jobOf(wanted, can))
  if (!job) throw new DocumentError('not_found')
  await shareJob(job)
}

function jobOf(wanted: Exclude<GeneratedDocument, { type: 'report' | 'export' }>, can: CapabilitySet) {
  switch (wanted.type) {
    case 'invoice':
      return invoicePrintJob(wanted.id, 'pdf')
    case 'invoices':
      return invoicesFileJob(wanted.ids, wanted.title)
    case 'statement':
      if (wanted.party !== 'customer' && !can.manageExpenses) throw new DocumentError('forbidden')
      return statementOf(wanted)
    default:
      return undefined
  }
}

/** Whoever is no customer has the account of a supplier, with its rights. */
function statementOf({ party, partyId, from, to }: Statement): PrintJob | undefined {
  const isCustomer = party === 'customer'
  const ofCustomer = useCustomerLedger.read(isCustomer ? partyId : undefined)
  const ofSupplier = useSupplierLedger.read(isCustomer ? undefined : partyId)
  const person = ofCustomer?.customer ?? ofSupplier?.supplier
  const { settings } = getData()
  if (!person || !settings) return undefined
  const held = isCustomer
    ? useHeld.read({ customerId: partyId })?.held
    : useSupplierHeld.read({ supplierId: partyId })?.held
  const account = {
    person,
    name: person.name,
    lines: statementLines(accountOf(ofCustomer ?? ofSupplier), { from, to }, settings),
    foreign: ofSupplier ? owedInForeignMoney(ofSupplier) : undefined,
    held,
    from,
    to: to ?? isoDay(),
  }
  return statementJob(isCustomer ? 'customer' : 'supplier', account, settings, 'pdf')
}

async function shareExport({ sheets, from, to }: Export, can: CapabilitySet): Promise<void> {
  try {
    await exportWorkbook({ sheets, from, to }, can)
  } catch (error) {
    throw error instanceof LedgerRefusal ? new DocumentError('forbidden', error.message) : error
  }
}
