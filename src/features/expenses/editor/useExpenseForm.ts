/*
 * Holds an expense form from opening to saving, for a new expense, the edit of a stored one, or
 * the payment of one run. The mode picks the opening form; the typed state then passes through the
 * tender and drawer hooks, and the money, category, cheque and paid debt are worked out from the
 * result on each render. Saving checks the money and the debt first, writes by the way that fits
 * the mode, moves the attachments to the stored id and only then tells the host.
 */
import { retieDocuments } from '@/books/attachments/documentRecords'
import { resolveCategory } from '@/books/expenses/categories'
import { saveExpense } from '@/books/expenses/saveExpense'
import { saveRecurringExpense } from '@/books/expenses/schedules'
import { costsOfGoods, type GoodsPaid } from '@/books/stock/typedGoods'
import { type Expense, type ExpenseInput, expenseProblem } from '@/core/expenses/expense'
import type { ExpenseLine } from '@/core/expenses/expenseLines'
import { autoProblem, type ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import type { ScheduleOccurrence } from '@/core/expenses/occurrences'
import { docRef } from '@/core/records/attachment'
import type { RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { useNewFiles } from '@/features/attachments/useNewFiles'
import { patternOf } from '@/features/expenses/schedules/repeat'
import { usePaidDebt } from '@/features/parties/usePaidDebt'
import { useTender } from '@/features/parties/useTender'
import { useCashDrawer } from '@/features/till/shift/useCashDrawer'
import { storedRow } from '@/store/state/snapshot'
import { isAlike } from '@/store/views/likeness'
import { useExpenseCategories } from '@/store/views/lists'
import { useTypedGoods } from '@/store/views/products'
import { useHasModule, usePeriodLock, useSettings } from '@/store/views/settings'
import { useKeptForm } from '@/ui/forms/useKeptForm'
import { useOpenForm } from '@/ui/forms/useNewDay'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import {
  blankForm,
  categoryOf,
  type ExpenseForm,
  type FiledTo,
  formOf,
  formOfRun,
  inputOf,
  isFixed,
  spent,
} from './expenseForm'
import { recordRun } from './recordRun'
import { useChequeChoice } from './useChequeChoice'

/**
 * The kind decides both how the form opens and which way write() takes, so a new kind needs a
 * branch in openingForm, placeOf and write.
 */
export type ExpenseFormMode =
  | ({ readonly kind: 'new' } & FiledTo)
  | { readonly kind: 'edit'; readonly expense: Expense }
  /** The payment of one run of a recurring expense. */
  | { readonly kind: 'record'; readonly schedule: ExpenseSchedule; readonly occ: ScheduleOccurrence }

/** Another amount was paid than the recurring expense asks for. */
export type NewAmount = {
  readonly scheduleId: RecordId
  readonly runOn: IsoDay
  readonly amount: MoneyAmount
  readonly lines?: readonly ExpenseLine[]
}

/**
 * What the host needs for its notice and follow-up questions. The optional fields depend on the
 * way the save took, so their absence has a meaning too.
 */
export type SavedExpense = {
  readonly id: RecordId
  readonly kind: ExpenseFormMode['kind']
  /** Says what was done, for the host's notice. */
  readonly title: string
  readonly expense: Omit<ExpenseInput, 'method'> & { readonly method?: string }
  /** The run had been recorded before, so nothing was written. */
  readonly already?: boolean
  readonly askNewAmount?: NewAmount
  /** A single expense that is neither goods nor a payment on an account: it may stand for a run. */
  readonly plain?: boolean
  /**
   * Set when the new expense repeats. It is the id of the schedule, while id above is that of the
   * payment.
   */
  readonly createdScheduleId?: RecordId
  /** The goods that it was for until an edit changed them or their cost. */
  readonly goodsBefore?: GoodsPaid
}

/**
 * Kept outside the hook so that every render passes the same object.
 */
const EVERY_CATEGORY = { includeArchived: true }

/** An expense as it is typed, and its saving. */
export function useExpenseForm(mode: ExpenseFormMode, onSaved: (saved: SavedExpense) => void) {
  const settings = useSettings()
  const { decimals, bankAccounts } = settings
  const modules = { projects: useHasModule('projects'), rentals: useHasModule('rentals') }
  const categories = useExpenseCategories(EVERY_CATEGORY)
  // Defined only while editing. Much below turns on it: new files, the period lock, the cheques
  // offered and the payee whose debt is paid off.
  const saved = mode.kind === 'edit' ? mode.expense : undefined
  const { opening, form: held, setForm } = useOpenForm(() => openingForm(mode, settings))
  // Merges into the latest state rather than the rendered one, so two changes made before the next
  // render both survive.
  const change = (fields: Partial<ExpenseForm>) => setForm((before) => ({ ...before, ...fields }))
  // One that is hidden by now, or belongs to a custody, stays that of a stored expense.
  const tender = useTender('out', held, change, { usual: saved?.method })
  const drawer = useCashDrawer({ moves: tender.method === 'cash', chosen: held.drawerOf, saved }, change)
  // The method and drawer in force can differ from those held. Sums and saving read form, while
  // the comparison with the opening form and the kept copy use held.
  const form = { ...held, method: tender.method, drawerOf: drawer.drawerOf }
  const { hasNewFiles, discard } = useNewFiles('expense', held.id, !saved)
  useKeptForm(placeOf(mode), held, opening, change, { hasNewFiles, discard })
  // An added file counts as written even when no field was touched.
  const isWritten = hasNewFiles || !isAlike(held, opening, 1)
  useLeaveQuestion(isWritten, discard)
  const { isBusy, error, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر حفظ المصروف. حاول مجددًا.'),
  )

  // Both days are passed, since an edit can move an expense from one day to another.
  const locked = usePeriodLock(held.date, saved?.date)
  const before = mode.kind === 'record' ? mode.occ : saved
  const money = spent(form, opening, decimals, before, isFixed(saved))
  const category = categoryOf(form, categories)
  const cheques = useChequeChoice(form, money.amount, saved !== undefined)
  // Looked up among the cheques still offered. If the amount changes after a cheque was picked and
  // no longer matches it, chosen is undefined and no cheque id is saved.
  const chequeId = cheques.chosen?.id
  // A payment that stands on his account keeps what it has paid off.
  const newPayee = form.supplierId === saved?.supplierId ? '' : form.supplierId
  const paidDebt = usePaidDebt(money.amount, newPayee, form.pays)

  // Takes one of three ways: a run goes to recordRun, a single expense to saveExpense, and a
  // repeating one to saveRecurringExpense. For the last two, the refusals stand before the first
  // await, so they are thrown before any of the saving functions is called.
  const write = async (): Promise<SavedExpense> => {
    if (mode.kind === 'record') return recordRun(mode, form, money, { bankAccounts, chequeId })
    const repeats = mode.kind === 'new' && form.repeat.rhythm !== 'none'
    const name = form.note.trim()
    if (repeats && !name) throw new LedgerRefusal('اكتب البيان ليُعرف به المصروف الدوري.')
    // Asks the store at the moment of saving, because saved is the copy that the form was opened
    // with.
    if (saved && !storedRow('expenses', saved.id)) {
      throw new LedgerRefusal('حُذف هذا المصروف وأنت تعدّله. سجّله من جديد إن لزم.')
    }
    const categoryId = await resolveCategory(category)
    const { goodsIds, isAllTheirs } = form
    // The fields of paidDebt.foreign are spread last, so they win over those of inputOf.
    const expense = {
      ...inputOf(form, money, categoryId, { bankAccounts, modules }, saved),
      ...paidDebt.foreign,
    }
    if (!repeats) {
      // Must be read before saveExpense, which is given the new goods and may change what is
      // linked to the expense.
      const goodsBefore = saved && (goodsIds || isAllTheirs) ? goodsOf(saved, form) : undefined
      const id = await saveExpense(expense, { chequeId, goodsIds, isAllTheirs })
      if (saved) return { id, kind: 'edit', title: 'حُفظ التعديل', expense, goodsBefore }
      const plain = !expense.supplierId && !expense.stockPurchase
      return { id, kind: 'new', title: 'سُجّل المصروف', expense, plain }
    }

    const { date, amount, lines, method, bankAccountId } = expense
    // Automatic posting is kept only if the chosen method has no autoProblem; otherwise the
    // schedule is saved without it.
    const auto = form.repeat.auto && !autoProblem({ method })
    // The schedule takes the form's own id and starts on the day of this first payment.
    const schedule = {
      id: form.id,
      name,
      ...patternOf(form.repeat),
      startsOn: date,
      amount,
      lines: money.lines,
      categoryId,
      method,
      bankAccountId,
      auto,
    }
    const id = await saveRecurringExpense(
      schedule,
      { ...expense, lines },
      { chequeId, goodsIds, isAllTheirs },
    )
    return { id, kind: 'new', title: `سُجّل ${name}، ويتكرر`, expense, createdScheduleId: form.id }
  }

  const save = () =>
    submit(async () => {
      // Thrown inside submit, so a refusal ends up as the form's error text and nothing is
      // written.
      refuseIf(expenseProblem(money))
      refuseIf(paidDebt.problem)
      // Once this returns, the expense is stored. A failure to move its attachments is therefore
      // only logged: if it were thrown, onSaved would not run and a saved expense would look
      // unsaved.
      const written = await write()
      // The payment of a recurring expense gets an id of its own.
      await retieDocuments(docRef('expense', form.id), docRef('expense', written.id)).catch((error) =>
        console.warn('[expenses] attachments stayed behind', error),
      )
      onSaved(written)
    })

  return {
    mode,
    form,
    change,
    tender,
    drawer,
    saved,
    money,
    category,
    cheques,
    paidDebt,
    isWritten,
    discard,
    /** Told as the form opens. Once a save was refused for it, that says it beside the button. */
    locked: locked === error ? undefined : locked,
    isBusy,
    error,
    save,
  }
}

/**
 * Tells which goods were linked before the edit, and their costs if the edit may change them. With
 * move a named by the expense and b newly picked, goodsIds is [a], while the costs cover both a
 * and b, as both are affected.
 */
function goodsOf({ id, date }: Expense, { goodsIds = [], isAllTheirs }: ExpenseForm): GoodsPaid {
  const goods = useTypedGoods.read(id, date)
  const changed = goods.filter(({ move, isNamed }) => isNamed || goodsIds.includes(move.id))
  return {
    goodsIds: goods.flatMap(({ move, isNamed }) => (isNamed ? move.id : [])),
    costsBefore: isAllTheirs ? costsOfGoods(changed) : undefined,
  }
}

/**
 * Names the place where an unfinished form is kept. The day is part of a run's name, so two runs
 * of one schedule do not share their typed fields.
 */
function placeOf(mode: ExpenseFormMode): string {
  if (mode.kind === 'edit') return `expense ${mode.expense.id}`
  if (mode.kind === 'record') return `expense ${mode.schedule.id} ${mode.occ.runOn}`
  return `expense of ${mode.projectId ?? mode.propertyId}`
}

/**
 * Serves as the starting state and as what isWritten compares with.
 */
function openingForm(mode: ExpenseFormMode, settings: ReturnType<typeof useSettings>): ExpenseForm {
  if (mode.kind === 'edit') return formOf(mode.expense, settings)
  return mode.kind === 'new' ? blankForm(settings, mode) : formOfRun(mode.schedule, mode.occ, settings)
}
