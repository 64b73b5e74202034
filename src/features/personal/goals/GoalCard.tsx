/*
 * Shows a goal as a card with its progress, its figures and the actions open to it. The actions
 * come from goalActions as one menu and are split by key: saving and taking become buttons, the
 * others go under the menu button. The pressable part still receives the full menu. The card holds
 * no state and derives everything from the view it is given.
 */
import { StyleSheet, View } from 'react-native'

import { pfCurrency } from '@/core/personal/currencies'
import { GOAL_STATE_LABEL, type PfGoalView } from '@/core/personal/goals'
import { goalIcon } from '@/core/personal/icons'
import { pfFigure, pfMoneyText } from '@/core/personal/moneyText'
import { byId, NO_ROWS } from '@/core/records/lists'
import { formatDayShort } from '@/core/values/days'
import { PfMoney } from '@/features/personal/pieces/PfMoney'
import { PfTile } from '@/features/personal/pieces/PfTile'
import { Progress } from '@/features/personal/pieces/Progress'
import { goalActions } from '@/features/personal/rowActions/goalActions'
import { usePersonalBooks } from '@/store/views/personal'
import { Button } from '@/ui/controls/Button'
import { Card } from '@/ui/page/Card'
import { MoreMenu } from '@/ui/rows/menu'
import { RowPress } from '@/ui/rows/RecordRow'
import { menuChoices, type RowAction } from '@/ui/rows/rowRecord'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** These have buttons of their own on the card. */
const isMove = ({ key }: RowAction) => key === 'save' || key === 'take'

/** How far a goal is, and the two moves that change it. A long press shows all that can be done. */
export function GoalCard({ view }: { view: PfGoalView }) {
  const { c } = useTheme()
  const { goal, state, ratio } = view
  // The menu may be missing, and the empty list then leaves the card without move buttons.
  const { title, menu = NO_ROWS } = goalActions(view)
  // Only moves present in the menu become buttons, so there may be two, one or none, and the row
  // of buttons disappears with the last.
  const moves = menu.filter(isMove)
  return (
    <Card style={styles.card}>
      <RowPress record={{ title, menu }} style={styles.told}>
        <Head view={view} />
        <Progress ratio={ratio} tone={state === 'behind' ? c.warn : c.paid} />
        <Figures view={view} />
      </RowPress>
      <View style={styles.more}>
        <MoreMenu label={`خيارات ${goal.name}`} items={menuChoices(menu.filter((one) => !isMove(one)))} />
      </View>
      {moves.length > 0 && (
        <View style={styles.line}>
          {moves.map(({ key, label, onPress }) => (
            <Button
              key={key}
              variant={key === 'save' ? 'soft' : 'secondary'}
              onPress={onPress}
              style={styles.rest}
            >
              {label}
            </Button>
          ))}
        </View>
      )}
    </Card>
  )
}

/**
 * The top of the card: picture, name, percent, state and, once it is found among the accounts,
 * where the money is kept.
 */
function Head({ view: { goal, state, ratio } }: { view: PfGoalView }) {
  const account = byId(usePersonalBooks()?.pfAccounts).get(goal.accountId)
  // Capped at 100 before rounding: a ratio of 0.456 gives 46 and 1.3 gives 100. Because of the
  // rounding 0.996 also reads 100, so the state label beside it is what tells whether the goal is
  // reached.
  const percent = Math.round(Math.min(1, ratio) * 100)
  // Carries its own separator, so a goal without a date leaves no dangling dot.
  const due = goal.dueOn ? ` · بحلول ${formatDayShort(goal.dueOn)}` : ''
  return (
    <View style={[styles.line, styles.besideMore]}>
      <PfTile icon={goalIcon(goal)} size={46} />
      <View style={styles.rest}>
        <Text bold size={16} numberOfLines={2}>
          {goal.name}
        </Text>
        <Muted size={12.5}>{`${percent}٪ · ${GOAL_STATE_LABEL[state]}${due}`}</Muted>
        {account && (
          <Muted size={12} numberOfLines={1}>
            {`في «${account.name}»`}
          </Muted>
        )}
      </View>
    </View>
  )
}

/**
 * saved is undefined when no exchange rate joins the account's currency to the goal's. A warning
 * then takes the place of the amount, and the line on what is left is dropped, as it is for a
 * reached goal.
 */
function Figures({ view: { goal, saved, state, left, perMonth } }: { view: PfGoalView }) {
  const { c } = useTheme()
  const { target, currency } = goal
  // Looked up by state, so a new state needs an entry here or its amount gets no tone.
  const tone = { reached: c.paid, behind: c.warn, onTrack: c.accentFg, open: c.accentFg }[state]
  // The goal's currency is used for what is left and for the monthly amount alike. Without a
  // perMonth only what is left is told.
  const money = (amount: number) => pfMoneyText(amount, currency)
  return (
    <>
      <View style={styles.line}>
        <View style={styles.rest}>
          {saved === undefined ? (
            <Text size={12.5} tone={c.warn}>
              بلا سعر صرف بين عملة الحصّالة وعملة الهدف.
            </Text>
          ) : (
            <PfMoney bold value={saved} currency={currency} size={18} tone={tone} />
          )}
        </View>
        <Muted>{`من ${pfFigure(target, currency)} ${pfCurrency(currency).symbol}`}</Muted>
      </View>
      {saved !== undefined && state !== 'reached' && (
        <Muted size={12.5}>
          {perMonth === undefined
            ? `بقي ${money(left)}.`
            : `بقي ${money(left)}. ضع ${money(perMonth)} كل شهر وتبلغه في موعده.`}
        </Muted>
      )}
    </>
  )
}

const PADDING = 16
/**
 * Space kept free at the end of the head, so that a long name does not run under the menu button,
 * which is positioned absolutely and takes no room in the layout.
 */
const MORE_ROOM = 46

const styles = StyleSheet.create({
  card: { gap: 14, padding: PADDING, borderRadius: 20 },
  told: { gap: 10 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  rest: { flex: 1 },
  // A button of its own, beside what the long press reaches.
  besideMore: { alignItems: 'flex-start', paddingEnd: MORE_ROOM },
  more: { position: 'absolute', top: PADDING, end: PADDING },
})
