/** How much the owner allows himself to spend on each thing in a month, and how much of that is left. */
import { useState } from 'react'

import { budgetFor, budgetTotals, type PfBudgetLine } from '@/core/personal/budgets'
import { pfCurrency } from '@/core/personal/currencies'
import { monthLabel } from '@/core/personal/moneyText'
import { monthsBack } from '@/core/personal/months'
import { byId } from '@/core/records/lists'
import { addMonths, type IsoDay, type IsoMonth, monthOf, startOfMonth } from '@/core/values/days'
import { MissingRates } from '@/features/personal/pieces/MissingRates'
import { SpacePage } from '@/features/personal/pieces/SpacePage'
import { categoriesByUse } from '@/features/personal/records/categoryUse'
import { useCurrentDay } from '@/store/views/currentDay'
import {
  type PersonalBooks,
  useBudgetLines,
  usePersonalBooks,
  usePersonalCurrencies,
} from '@/store/views/personal'
import { StatePage } from '@/ui/page/StatePage'
import { Panel, PanelEmpty, Quiet } from '@/ui/panels/Panel'
import { Picker } from '@/ui/pickers/Picker'
import { BudgetForm } from './BudgetForm'
import { BudgetRow } from './BudgetRow'
import { TotalsCard } from './TotalsCard'
import { useBudgetForm } from './useBudgetForm'

const TITLE = 'الميزانية'

const MONTHS_SHOWN = 12

/** The one to come can be planned already. */
function monthOptions(today: IsoDay) {
  // Goes through the first of the month, as a day like the 31st has no match in a shorter next
  // month. From 2024-05-10 it steps to 2024-05-01, then 2024-06-01, and gives 2024-06.
  const next = monthOf(addMonths(startOfMonth(today), 1))
  // One more than MONTHS_SHOWN, so that the coming month does not push out one of the twelve that
  // end with the present one.
  return monthsBack(next, MONTHS_SHOWN + 1)
    .reverse()
    .map((value) => ({ value, label: monthLabel(value) }))
}

export function BudgetsScreen() {
  const today = useCurrentDay()
  // The initializer runs on the first render only, so the chosen month stays put when the day
  // moves on into another month.
  const [month, setMonth] = useState<IsoMonth>(() => monthOf(today))
  const { home } = usePersonalCurrencies()
  const books = usePersonalBooks()
  const lines = useBudgetLines(month)
  // The form's state lives here, above both the rows and the card, so that a row's edit can fill
  // the card. It accepts absent lines, because this hook has to run before the early return below:
  // React needs the same hooks in the same order on each render.
  const form = useBudgetForm(month, lines)
  if (!books || !lines) return <StatePage title={TITLE} />

  const categories = byId(books.pfCategories)
  // Lines with a rate give an empty list and drop out, and the set names each code once: two lines
  // lacking USD and one lacking EUR give two codes.
  const missing = new Set(lines.flatMap((line) => line.missing ?? []))
  return (
    <SpacePage title={TITLE} subtitle={`ب${pfCurrency(home).the}`}>
      <Picker title="الشهر" flow={false} value={month} options={monthOptions(today)} onChange={setMonth} />
      <TotalsCard totals={budgetTotals(lines)} home={home} />
      <MissingRates codes={[...missing]} />
      <Panel title={monthLabel(month)} icon="pie-chart-2" count={lines.length}>
        {lines.length === 0 && (
          <PanelEmpty
            title="لم تحدّد حدودًا لهذا الشهر"
            body="اختر تصنيفًا أدناه واكتب كم تسمح لنفسك أن تصرف عليه."
          />
        )}
        {lines.map((line) => (
          <BudgetRow
            key={line.categoryId}
            line={line}
            budget={budgetFor(books.pfBudgets, line.categoryId, month)}
            category={categories.get(line.categoryId)}
            month={month}
            home={home}
            onEdit={() => form.edit(line.categoryId)}
          />
        ))}
        {lines.length > 0 && <Unlimited books={books} lines={lines} />}
      </Panel>
      <BudgetForm form={form} month={month} home={home} />
    </SpacePage>
  )
}

const MOST_NAMED = 4

type UnlimitedProps = { books: PersonalBooks; lines: readonly PfBudgetLine[] }

/** What he may still want to set a limit for, the most used first. */
function Unlimited({ books, lines }: UnlimitedProps) {
  // Taken from the shown month's lines, so a category limited only in some other month is still
  // named as having no budget.
  const limited = new Set(lines.map(({ categoryId }) => categoryId))
  const names = categoriesByUse(books.pfCategories, books.pfTxns, 'expense')
    .filter(({ id }) => !limited.has(id))
    .map(({ name }) => name)
  // Once each listed category has a limit, the note disappears.
  if (names.length === 0) return null
  // Four names are written in full without the ellipsis; with five, the first four are followed by
  // it.
  const more = names.length > MOST_NAMED ? '…' : ''
  return <Quiet>{`بلا ميزانية: ${names.slice(0, MOST_NAMED).join('، ')}${more}`}</Quiet>
}
