/*
 * Holds a transfer while it is typed, and saves it. The form is one object, and the page, the kept
 * form and the cash drawer all edit it through change. The amount is never stored: it is parsed
 * from the typed text on each render, and both canSave and save judge by it.
 */
import { saveTransfer } from '@/books/money/transfers'
import { ACCOUNT, holdsMoney } from '@/core/money/chart'
import { custodyOnAccount } from '@/core/projects/site/custody'
import { newId } from '@/core/records/record'
import { isoDay } from '@/core/values/days'
import { parseMoney } from '@/core/values/money'
import { useCashDrawer } from '@/features/till/shift/useCashDrawer'
import { isAlike } from '@/store/views/likeness'
import { useSetting } from '@/store/views/settings'
import { useKeptForm } from '@/ui/forms/useKeptForm'
import { useOpenForm } from '@/ui/forms/useNewDay'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { goBack } from '@/ui/page/goBack'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'

/** An address can name any account, but only money can be moved, and that of a custody on its own page. */
const sourceOf = (asked: string | undefined): string =>
  asked !== undefined && holdsMoney(asked) && !custodyOnAccount(asked) ? asked : ACCOUNT.cash

/** A transfer as it is typed, and its saving. */
export function useTransferForm(askedSource: string | undefined) {
  const decimals = useSetting('decimals')
  // The id is drawn with the opening form and not on saving, so trying again after a failure sends
  // the same id.
  const { opening, form, setForm } = useOpenForm(() => ({
    id: newId(),
    date: isoDay(),
    from: sourceOf(askedSource),
    to: ACCOUNT.bank as string,
    typed: '',
    drawerOf: undefined as string | undefined,
  }))
  // Merges into the latest state, so two changes made in a row do not undo each other.
  const change = (fields: Partial<typeof form>) => setForm((before) => ({ ...before, ...fields }))
  useKeptForm(`transfer ${askedSource}`, form, opening, change)
  const leaveFreely = useLeaveQuestion(!isAlike(form, opening, 1))
  const { isBusy, error, setError, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر حفظ التحويل، حاول مجددًا.'),
  )

  // The typed text stays behind, since the saved record carries the parsed amount instead.
  const { typed, ...transfer } = form
  // The drawer matters if cash is on either side.
  const movesCash = form.from === ACCOUNT.cash || form.to === ACCOUNT.cash
  const drawer = useCashDrawer({ moves: movesCash, chosen: form.drawerOf }, change)
  const amount = parseMoney(typed, decimals)

  // Repeats the conditions of canSave, but with a message for each.
  const save = () => {
    if (amount <= 0) return setError('اكتب المبلغ.')
    if (form.from === form.to) return setError('اختر حسابين مختلفين.')
    return submit(async () => {
      // The drawer's own answer comes after the spread, so it replaces the one in the form.
      await saveTransfer({ ...transfer, amount, drawerOf: drawer.drawerOf })
      // Reached only once the save has succeeded; a failure leaves the form open.
      leaveFreely(goBack)
    })
  }

  return {
    form,
    amount,
    change,
    drawer,
    canSave: amount > 0 && form.from !== form.to,
    isBusy,
    error,
    save,
  }
}
