/** One project in a closed period, and in detail the rounds of its client's money or what was spent on it. */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import type { CustodyRound } from '@/core/projects/close/custodyRounds'
import type { ProjectPeriod } from '@/core/projects/close/periodClose'
import type { FundCostLine } from '@/core/projects/fund/fundCostLines'
import { formatDay } from '@/core/values/days'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting, useWords } from '@/store/views/settings'
import { PanelHead } from '@/ui/panels/Panel'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { CloseFigures, closeKindLabel, Rule } from './CloseFigures'
import { BalanceLine, CloseLine, ReceivedLine } from './CloseLine'

/**
 * Draws only the top of a project: its opening balance, its figures and its closing balance. The
 * rounds or costs aren't drawn here. closeItems lists them as separate items after this one, and
 * the heading at the end of the body introduces them.
 */
export function ProjectClose({ project, isDetailed }: { project: ProjectPeriod; isDetailed: boolean }) {
  const { projectThe } = useWords()
  // Without this capability the head has no button that opens the project.
  const { sell } = useCapabilities()
  const { projectId: id, name, customerName, clientFunded, opening, closing, profit, rounds, lines } = project
  // Asks for rounds first, in the same order as closeItems, or the heading would name something
  // other than what follows. A project with 2 rounds and 5 lines is headed as rounds, and only the
  // 2 rounds come below it. With neither, the heading is a sentence that says so, drawn muted.
  const heading =
    rounds.length > 0 ? 'العهد' : lines.length > 0 ? 'المصروف' : `لا مصروف على ${projectThe} في هذه الفترة.`
  return (
    <>
      <PanelHead
        title={name}
        icon="folder"
        tone={profit < 0 ? 'debt' : 'accent'}
        hint={[customerName, clientFunded ? 'بعهدة من العميل' : 'سعر مقطوع'].filter(Boolean).join(' · ')}
        action={
          sell
            ? {
                label: 'افتح',
                accessibilityLabel: `افتح ${name}`,
                onPress: () => router.push({ pathname: '/project/[id]', params: { id } }),
              }
            : undefined
        }
      />
      <View style={styles.body}>
        <BalanceLine label="الرصيد في أول الفترة" amount={opening} />
        <CloseFigures figures={project} />
        <Rule />
        <BalanceLine bold label="الرصيد مع العميل" amount={closing} />
        {isDetailed &&
          (rounds.length + lines.length > 0 ? (
            <Text bold size={14} style={styles.heading}>
              {heading}
            </Text>
          ) : (
            <Muted style={styles.heading}>{heading}</Muted>
          ))}
      </View>
    </>
  )
}

/**
 * A round counts the client's money that is held as positive, while BalanceLine reads a positive
 * amount as his debt. So `opening` and `closing` are negated: a closing of 300 is passed as -300
 * and reads as 300 that belongs to him. Received and returned are netted in one line: 200 received
 * and 500 returned give -300, which ReceivedLine shows as 300 given back. Round number 0 is titled
 * as spending without received money, and a round without `to` is still running.
 */
export function RoundBox({ round }: { round: CustodyRound }) {
  const { c } = useTheme()
  const format = useSetting('dateFormat')
  const { number, from, to, opening, closing, received, returned, spent, fee } = round
  return (
    <View style={styles.body}>
      <View style={[styles.round, { backgroundColor: c.paperAlt }]}>
        <Text bold size={14}>
          {number === 0 ? 'بدون عهدة مستلمة' : `عهدة رقم ${number}`}
        </Text>
        <Muted size={12}>
          {`من ${formatDay(from, format)} ${to ? `إلى ${formatDay(to, format)}` : 'حتى الآن'}`}
        </Muted>
        <BalanceLine label="المرحّل من قبلها" amount={-opening} />
        <ReceivedLine label="المستلم" amount={received - returned} />
        <CloseLine label="المصروف" amount={spent} />
        <CloseLine label="الأتعاب" amount={fee} />
        <BalanceLine bold label="الباقي" amount={-closing} />
      </View>
    </View>
  )
}

/**
 * The day and the kind share the small line below. A kind with no label is dropped together with
 * its separator dot.
 */
export function CostLine({ line }: { line: FundCostLine }) {
  const format = useSetting('dateFormat')
  const { label, date, kind, amount } = line
  return (
    <View style={styles.body}>
      <CloseLine label={label} amount={amount} />
      <Muted size={12}>{[formatDay(date, format), closeKindLabel(kind)].filter(Boolean).join(' · ')}</Muted>
    </View>
  )
}

const styles = StyleSheet.create({
  body: { gap: 8, paddingHorizontal: 14, paddingBottom: 12 },
  heading: { marginTop: 6 },
  round: { gap: 6, padding: 12, borderRadius: 14 },
})
