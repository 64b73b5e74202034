/*
 * Gathers all that a statement page shows of one party into a single view. The ledgers of
 * customers and suppliers differ in shape, so accountOf first brings either to one form. That form
 * is narrowed to a project if there is one, and then cut to the days of the period. The hook reads
 * both kinds of ledger on each render, with an undefined id for the kind that is not asked for.
 */
import { useMemo } from 'react'
import { type ForeignPayable, payablesOf } from '@/core/parties/foreignPayables'
import type { PartyKind } from '@/core/parties/partyEntry'
import { openDocuments } from '@/core/parties/reckoning'
import {
  type PartyAccount,
  projectAccount,
  type StatementPeriod,
  statementLines,
  statementWindow,
} from '@/core/parties/statementPeriod'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { useRecord } from '@/store/state/snapshot'
import { useCurrentDay } from '@/store/views/currentDay'
import { useHeld, useSupplierHeld } from '@/store/views/holds'
import { useCustomerLedger, useSupplierLedger } from '@/store/views/parties'
import { useSetting } from '@/store/views/settings'

export type StatementSubject = {
  readonly party: PartyKind
  readonly partyId: RecordId | undefined
  /** Counts for a customer only. */
  readonly projectId?: RecordId
}

type CustomerLedger = NonNullable<ReturnType<typeof useCustomerLedger>>
type SupplierLedger = NonNullable<ReturnType<typeof useSupplierLedger>>

/**
 * The two ledgers are told apart by the field named ledger, which only the supplier's has. A
 * supplier's movements all go in as entries, with no documents or payments. A ledger that is not
 * there yet gives empty lists, so the lines can be reckoned before it loads.
 */
export function accountOf(ledger: CustomerLedger | SupplierLedger | null | undefined): PartyAccount {
  if (!ledger) return { documents: NO_ROWS, payments: NO_ROWS, entries: NO_ROWS, closings: NO_ROWS }
  if ('ledger' in ledger) {
    return { documents: NO_ROWS, payments: NO_ROWS, entries: ledger.ledger, closings: ledger.closings }
  }
  const { rows: documents, payments, entries, closings, spent } = ledger
  return { documents, payments, entries, closings, spent }
}

/**
 * Keeps negative amounts too, which are money paid ahead in that currency. Only currencies that
 * come to exactly zero drop out.
 */
export function owedInForeignMoney(ledger: SupplierLedger): readonly ForeignPayable[] {
  return payablesOf(ledger).filter(({ owed }) => owed !== 0)
}

/** Nothing while the account loads, null when there is no such party. */
export function useStatement({ party, partyId, projectId }: StatementSubject, period: StatementPeriod) {
  const isCustomer = party === 'customer'
  // Exactly one of these two ids can be set. Hooks may not be called conditionally, so the choice
  // is made in their arguments.
  const customerId = isCustomer ? partyId : undefined
  const supplierId = isCustomer ? undefined : partyId
  const ofCustomer = useCustomerLedger(customerId)
  const ofSupplier = useSupplierLedger(supplierId)
  // A null record becomes undefined here, so the code below asks only whether there is a project.
  const project = useRecord('projects', isCustomer ? projectId : undefined) ?? undefined
  const heldByCustomer = useHeld(project ? { projectId: project.id } : { customerId })
  const heldByUs = useSupplierHeld({ supplierId })
  const today = useCurrentDay()
  const paymentMethods = useSetting('paymentMethods')
  const bankAccounts = useSetting('bankAccounts')

  const { lines, window } = useMemo(() => {
    const whole = accountOf(ofCustomer ?? ofSupplier)
    const days = statementWindow(period, today)
    // The project is picked out before the days are applied, so the lines are reckoned from that
    // project's movements alone.
    const account = project ? projectAccount(whole, project.id) : whole
    return { window: days, lines: statementLines(account, days, { paymentMethods, bankAccounts }) }
  }, [ofCustomer, ofSupplier, project, period, today, paymentMethods, bankAccounts])

  // Looks at all the rows of the customer, whatever the period, so a short period does not hide
  // that a document is still open.
  const hasOpenDocuments = useMemo(
    () => Boolean(ofCustomer && openDocuments(ofCustomer.rows, ofCustomer.closings, project?.id).length > 0),
    [ofCustomer, project?.id],
  )

  const foreign = useMemo(() => (ofSupplier ? owedInForeignMoney(ofSupplier) : NO_ROWS), [ofSupplier])

  const person = useRecord(isCustomer ? 'customers' : 'suppliers', partyId)
  const ledger = isCustomer ? ofCustomer : ofSupplier
  const held = (heldByCustomer ?? heldByUs)?.held ?? 0
  // The order carries the meaning of the empty answers: a missing ledger or person is passed on as
  // it is, null or undefined, and the page tells the two apart.
  return (
    ledger && person && { person, name: person.name, project, lines, window, foreign, held, hasOpenDocuments }
  )
}

export type StatementView = NonNullable<ReturnType<typeof useStatement>>
