/*
 * Shows one limit as a row with its category, its state, a bar and the figures. BudgetRow gathers
 * the actions into one menu, used by the row and by a tap on it, and leaves the wording of the
 * sums to Standing. Both look at `missing`, the code of a limit's currency that has no rate: where
 * it is set, a warning replaces the state, and the bar and the remainder are left out.
 */
import { StyleSheet, View } from 'react-native'

import { BUDGET_STATE_LABEL, type PersonalBudget, type PfBudgetLine } from '@/core/personal/budgets'
import type { PersonalCategory } from '@/core/personal/categories'
import { pfCurrency } from '@/core/personal/currencies'
import { categoryIcon, pfIcon } from '@/core/personal/icons'
import { pfFigure, pfMoneyText } from '@/core/personal/moneyText'
import type { IsoMonth } from '@/core/values/days'
import { PfTile } from '@/features/personal/pieces/PfTile'
import { Progress } from '@/features/personal/pieces/Progress'
import { openRecordMenu } from '@/ui/rows/menu'
import { RecordRow } from '@/ui/rows/RecordRow'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { budgetActions } from './budgetActions'

type BudgetRowProps = {
  line: PfBudgetLine
  /** The one that holds in the month. */
  budget: PersonalBudget | null
  /** Absent where it is gone. */
  category: PersonalCategory | undefined
  /**
   * Handed on to the actions, which open the category's records of this month.
   */
  month: IsoMonth
  home: string
  onEdit: () => void
}

/** How one limit stands in a month. A tap shows what can be done with it. */
export function BudgetRow({ line, budget, category, month, home, onEdit }: BudgetRowProps) {
  const { c } = useTheme()
  const { categoryId, ratio, state, missing } = line
  // The substitute name is for display. The actions get the real name, undefined where the
  // category is gone.
  const name = category?.name ?? 'تصنيف محذوف'
  // Without a budget there is nothing to edit or delete, so the menu is left with its title alone.
  const record = budget ? budgetActions({ budget, name: category?.name, month, onEdit }) : {}
  // The title comes after the spread, so the substitute name wins over the undefined title that
  // budgetActions gives for a lost category.
  const menu = { ...record, title: name }
  // Picks the colour of the state word by key, so a new state needs an entry here as well.
  const stateTone = { over: c.debt, near: c.warn, ok: c.paid }[state]
  return (
    <RecordRow
      id={categoryId}
      record={menu}
      onPress={() => openRecordMenu(menu)}
      style={[styles.row, { borderColor: c.ruleSoft }]}
      pressedStyle={{ backgroundColor: c.cardAlt }}
    >
      <PfTile icon={category ? categoryIcon(category) : pfIcon('box')} size={40} />
      <View style={styles.words}>
        <View style={styles.line}>
          <Text bold numberOfLines={1} grow>
            {name}
          </Text>
          <Text bold size={12} tone={missing ? c.warn : stateTone}>
            {missing ? 'بلا سعر صرف' : BUDGET_STATE_LABEL[state]}
          </Text>
        </View>
        {!missing && <Progress ratio={ratio} tone={state === 'near' ? c.warn : c.accent} over={c.debt} />}
        <Standing line={line} budget={budget} home={home} />
      </View>
    </RecordRow>
  )
}

/**
 * The sign of `left` chooses the words: -120 is written as 120 over the limit, in the debt colour,
 * while 0 still counts as left over.
 */
function Standing({ line, budget, home }: Pick<BudgetRowProps, 'line' | 'budget' | 'home'>) {
  const { c } = useTheme()
  // Carries no symbol, as the line writes the home symbol once, after the limit. With a missing
  // rate the two sums are in different currencies, so each is written out by pfMoneyText instead.
  const figure = (amount: number) => pfFigure(amount, home)
  const { spent, left, missing } = line
  // Of a limit in a currency without a rate nobody can say how much of it is left.
  const limit = missing
    ? pfMoneyText(budget?.amount ?? 0, missing)
    : `${figure(line.budget)} ${pfCurrency(home).symbol}`
  return (
    <View style={styles.line}>
      <Muted size={12.5} style={styles.grows}>
        {`صرفت ${missing ? pfMoneyText(spent, home) : figure(spent)} من ${limit}`}
      </Muted>
      {!missing && (
        <Text size={12.5} tone={left < 0 ? c.debt : c.muted}>
          {left < 0 ? `فوق الحد ب${figure(-left)}` : `بقي ${figure(left)}`}
        </Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  words: { flex: 1, gap: 5 },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 10 },
  grows: { flexGrow: 1 },
})
