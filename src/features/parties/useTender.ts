import {
  type MoneyDirection,
  methodLabel,
  paidByLabel,
  pickBankAccount,
  pickMethod,
  reachesBank,
  visibleMethods,
} from '@/core/money/paymentMethods'
import type { RecordId } from '@/core/records/record'
import { useSettings } from '@/store/views/settings'

/** What the user chose of it, among the fields of his form. Whatever he left alone follows the settings. */
export type TenderChoice = { readonly method?: string; readonly bankAccountId?: RecordId }

export const USUAL_TENDER: TenderChoice = {}

type TenderOptions = {
  /** The method that it starts from, offered or not. */
  readonly usual?: string
  /** A method by which this money cannot move. */
  readonly without?: string
}

/** By which method money moves, and through which bank account, as a form asks for it. `change` is the form's own. */
export function useTender(
  direction: MoneyDirection,
  chosen: TenderChoice,
  change: (chosen: TenderChoice) => void,
  { usual, without }: TenderOptions = {},
) {
  const settings = useSettings()
  const offered = visibleMethods(settings.paymentMethods).filter(({ id }) => id !== without)
  const method = pickMethod(chosen.method, offered, usual)
  const isKept = !offered.some(({ id }) => id === method)
  const methods = isKept
    ? [...offered, { id: method, label: methodLabel(method, settings.paymentMethods) }]
    : offered
  const bankAccountId = pickBankAccount(method, chosen.bankAccountId, settings.bankAccounts, direction)

  const isMethodGone = chosen.method !== undefined && chosen.method !== method
  const isBankGone =
    chosen.bankAccountId !== undefined &&
    chosen.bankAccountId !== bankAccountId &&
    reachesBank(method, direction)
  return {
    direction,
    methods,
    method,
    setMethod: (picked: string) => change({ method: picked }),
    chosenBank: chosen.bankAccountId,
    setChosenBank: (picked: RecordId) => change({ bankAccountId: picked }),
    bankAccountId,
    /** In words, what has taken the place of a method or an account that is no longer there to be chosen. */
    substitute: isMethodGone || isBankGone ? paidByLabel({ method, bankAccountId }, settings) : undefined,
  }
}

export type Tender = ReturnType<typeof useTender>
