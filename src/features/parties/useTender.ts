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
import { useCashDrawer } from '@/features/till/shift/useCashDrawer'
import { useSettings } from '@/store/views/settings'

/** What the user chose of it, among the fields of his form. Whatever he left alone follows the settings. */
export type TenderChoice = {
  readonly method?: string
  readonly bankAccountId?: RecordId
  readonly drawerOf?: string
}

export const USUAL_TENDER: TenderChoice = {}

type TenderOptions = {
  /** The method that it starts from, offered or not. */
  readonly usual?: string
  /** A method by which this money cannot move. */
  readonly without?: string
  /** Whether it also asks through whose drawer cash moves. The form then has to record its `drawerOf`. */
  readonly asksDrawer?: boolean
}

/** By which method money moves, and through which bank account, as a form asks for it. `change` is the form's own. */
export function useTender(
  direction: MoneyDirection,
  chosen: TenderChoice,
  change: (chosen: TenderChoice) => void,
  { usual, without, asksDrawer = false }: TenderOptions = {},
) {
  const settings = useSettings()
  const offered = visibleMethods(settings.paymentMethods).filter(({ id }) => id !== without)
  const method = pickMethod(chosen.method, offered, usual)
  const isKept = !offered.some(({ id }) => id === method)
  const methods = isKept
    ? [...offered, { id: method, label: methodLabel(method, settings.paymentMethods) }]
    : offered
  const bankAccountId = pickBankAccount(method, chosen.bankAccountId, settings.bankAccounts, direction)
  const drawer = useCashDrawer({ moves: asksDrawer && method === 'cash', chosen: chosen.drawerOf }, change)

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
    drawer,
    drawerOf: drawer.drawerOf,
    /** In words, what has taken the place of a method or an account that is no longer there to be chosen. */
    substitute: isMethodGone || isBankGone ? paidByLabel({ method, bankAccountId }, settings) : undefined,
  }
}

export type Tender = ReturnType<typeof useTender>
