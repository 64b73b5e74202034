/** How each site engineer has worked this month: his diary, his expenses, and the company's money in his hand. */
import { StyleSheet, View } from 'react-native'

import { custodyBalanceLine } from '@/core/projects/site/custody'
import type { EngineerPerformance } from '@/core/projects/site/engineers'
import { memberRole, type ShopMembership } from '@/core/team/membership'
import { counted, NOUNS, type NounForms } from '@/core/values/counted'
import { formatDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { memberName } from '@/features/team/wording'
import { useSetting } from '@/store/views/settings'
import { useEngineerPerformance } from '@/store/views/sites'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * The forms that Arabic uses after a number, in the order one, two, three to ten, and eleven
 * upwards. The order matters, as the forms have no names to tell them apart.
 */
const PROJECT: NounForms = ['مشروع واحد', 'مشروعين', 'مشاريع', 'مشروعًا']

export function EngineersPanel({ roster }: { roster: readonly ShopMembership[] }) {
  const engineers = roster.filter((member) => memberRole(member) === 'engineer')
  // Called before the early return below, because hooks must run in the same order at each render,
  // even when the team has no engineer.
  const work = useEngineerPerformance(engineers)
  if (engineers.length === 0) {
    return <Muted>«أداء المهندسين» يظهر هنا حين تضيف مهندس موقع إلى الفريق.</Muted>
  }
  // Until the figures arrive the panel is already drawn, with a waiting line in place of the
  // engineers.
  return (
    <Panel title="أداء المهندسين" icon="user-hand-up" hint="هذا الشهر">
      {work ? (
        work.map((figures, place) => {
          // Figures and members are matched by position, so the figures must come in the order of
          // `engineers`. Sorting or filtering one list alone would put a name above another man's
          // numbers. A place without a member gets the wording for no name.
          const engineer = engineers[place]
          return (
            <EngineerLines
              key={figures.uid}
              name={engineer ? memberName(engineer, 'بدون اسم') : 'بدون اسم'}
              figures={figures}
            />
          )
        })
      ) : (
        <Quiet>جارٍ التحميل…</Quiet>
      )}
    </Panel>
  )
}

/**
 * Writes one engineer's month as two lines of facts and his balance beneath, in the debt colour
 * when it is below zero.
 */
function EngineerLines({ name, figures }: { name: string; figures: EngineerPerformance }) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const written = (amount: number) => formatMoney(amount, decimals)
  const { projects, diaryDays, lastDiaryOn, expenses, expensesTotal, spent, returned, balance } = figures
  // The last diary day is tested apart from the count, so it is written whenever there is one,
  // even beside the words for no diary.
  const onSite = [
    projects > 0 ? counted(projects, PROJECT) : 'بلا مشروع',
    diaryDays > 0 ? `يوميات ${counted(diaryDays, NOUNS.day)}` : 'لم يكتب يومية',
    lastDiaryOn && `آخرها ${formatDay(lastDiaryOn)}`,
  ]
  // `expenses` is a count and `expensesTotal` their sum. What he spent is written even at zero,
  // but what he returned only above zero: 3 expenses and nothing returned give two parts, not
  // three.
  const money = [
    expenses > 0 ? `سجّل ${counted(expenses, NOUNS.expense)} بـ ${written(expensesTotal)}` : 'لم يسجّل مصروفًا',
    `صرف من العهدة ${written(spent)}`,
    returned > 0 && `أرجع ${written(returned)}`,
  ]
  return (
    <View style={[styles.lines, { borderColor: c.ruleSoft }]}>
      <Text bold>{name}</Text>
      <Muted size={12.5}>{onSite.filter(Boolean).join(' · ')}</Muted>
      <Muted size={12.5}>{money.filter(Boolean).join(' · ')}</Muted>
      <Text size={12.5} tone={balance < 0 ? c.debt : c.inkSoft}>
        {custodyBalanceLine(balance, decimals)}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  lines: { gap: 2, paddingHorizontal: 14, paddingVertical: 10, borderTopWidth: StyleSheet.hairlineWidth },
})
