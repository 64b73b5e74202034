/** A subcontractor's contract as it is typed, and its saving. */
import { useMemo } from 'react'

import { deleteSubcontract, saveSubcontract } from '@/books/projects/subcontracts/subcontracts'
import type { SupplierRecord } from '@/core/parties/parties'
import { parsePercent, percentText } from '@/core/projects/percents'
import type { Subcontract } from '@/core/projects/subcontracts/subcontracts'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { compareNames } from '@/core/values/arabicText'
import { parseFilled, toDecimalString } from '@/core/values/money'
import { useSuppliers } from '@/store/views/lists'
import { useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { refusalText } from '@/ui/notices/refusals'

/** Chosen in place of a supplier, for one whom the business does not know yet. */
const NEW = 'new'

/**
 * Without a contract the form writes a new one to the project; with one it changes or deletes that
 * contract.
 */
export type SubcontractFormProps = {
  projectId: RecordId
  /** The one to change. Its subcontractor stays. */
  contract?: Subcontract
  /**
   * Called after a save and after a deletion, in both cases only once the write has succeeded.
   */
  onDone: () => void
}

export function useSubcontractForm({ projectId, contract, onDone }: SubcontractFormProps) {
  const decimals = useSetting('decimals')
  const suppliers = useSuppliers()
  // Sorted in a copy, because sort reorders the array it is called on and the supplier list
  // belongs to the store.
  const offered = useMemo(() => [...(suppliers ?? NO_ROWS)].sort(subcontractorsFirst), [suppliers])
  // The second argument tells one form from another: by the contract's id when there is one,
  // otherwise by the project's, as in "subcontract villa". The id that comes back serves a
  // contract that has none of its own yet.
  const { fields, type, isTyped, id } = useTypedFields(
    () => openedWith(contract, decimals),
    `subcontract ${contract?.id ?? projectId}`,
  )
  const saving = useSubmit()
  const deletion = useSubmit((failure) => refusalText(failure, 'تعذّر الحذف. حاول مجددًا.'))

  // The list is sorted with subcontractors first, so this finds the first of them by name. Without
  // any, the form starts on a new one.
  const known = offered.find(({ subcontractor }) => subcontractor)?.id ?? NEW
  // The order is the rule: the contract's own subcontractor cannot be replaced, then comes what
  // the fields hold, then the default. The default follows the supplier list, so it may move until
  // the first typed change writes it into the fields.
  const chosen = contract?.supplierId ?? fields.supplier ?? known
  const isNew = chosen === NEW

  const save = () =>
    saving.submit(async () => {
      // The stored figures, both undefined for a new contract, are handed to the parsers along
      // with the typed text.
      const { value, advance } = contract ?? {}
      // Only the chosen way of stating the advance is saved. Text left in the other field is
      // dropped.
      const part =
        fields.advanceBy === 'pct'
          ? { pct: parsePercent(fields.advancePct, advance?.pct) }
          : { amount: parseFilled(fields.advanceAmount, decimals, advance?.amount) }
      // A new supplier's id is built from the form's id, so saving again under the same id names
      // the same supplier instead of a second one.
      await saveSubcontract({
        id: contract?.id ?? id,
        projectId,
        supplierId: isNew ? `${id}-supplier` : chosen,
        newSupplier: isNew ? { name: fields.name, trade: fields.trade } : undefined,
        scope: fields.scope,
        value: parseFilled(fields.value, decimals, value),
        retentionPct: parsePercent(fields.retention, contract?.retentionPct),
        advance: part,
        status: fields.status,
      })
      // Skipped when the save throws, so the form stays open with what was typed.
      onDone()
    })

  const remove = () =>
    deletion.submit(async () => {
      await deleteSubcontract(contract?.id ?? id)
      onDone()
    })

  return {
    fields,
    // From the first key on it is his contract: the list may still be loading, or grow on another phone.
    type: (change: Partial<typeof fields>) => type({ supplier: chosen, ...change }),
    isTyped,
    chosen,
    isNew,
    options: [{ value: NEW, label: 'مقاول جديد…' }, ...offered.map(optionOf)],
    isBusy: saving.isBusy || deletion.isBusy,
    error: saving.error ?? deletion.error,
    save,
    remove,
  }
}

/**
 * The supplier starts undefined even for an existing contract, whose own supplierId takes
 * precedence when the choice is worked out.
 */
function openedWith(contract: Subcontract | undefined, decimals: number) {
  const { value, retentionPct, advance, scope = '', status = 'active' } = contract ?? {}
  // Zero and missing both open as an empty field, not as a typed 0.
  const amountText = (amount?: number) => (amount ? toDecimalString(amount, decimals) : '')
  return {
    supplier: undefined as RecordId | undefined,
    name: '',
    trade: '',
    scope,
    value: amountText(value),
    retention: percentText(retentionPct),
    advanceBy: (advance?.amount ? 'amount' : 'pct') as 'amount' | 'pct',
    advancePct: percentText(advance?.pct),
    advanceAmount: amountText(advance?.amount),
    status,
  }
}

/**
 * The flags are subtracted as numbers: for a subcontractor a and an ordinary supplier b this is 0
 * - 1 = -1, so a comes first. Two of the same sort give 0, which falls through to the names.
 */
function subcontractorsFirst(a: SupplierRecord, b: SupplierRecord): number {
  return Number(!!b.subcontractor) - Number(!!a.subcontractor) || compareNames(a.name, b.name)
}

function optionOf({ id, name, trade, subcontractor }: SupplierRecord) {
  // An empty trade counts as none, so a subcontractor without one is still marked as such.
  return { value: id, label: name, detail: trade || (subcontractor ? 'مقاول فرعي' : undefined) }
}
