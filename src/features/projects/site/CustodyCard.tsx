/*
 * Draws what is left in a custody, with the sums behind it underneath. It settles on one of three
 * cards, in this order: no custody, figures still loading, and the full balance. The self flag
 * switches the name, the labels and the sentence under the balance between speaking to the holder
 * and speaking about him.
 */
import { StyleSheet, View } from 'react-native'

import {
  type CustodyFigures,
  custodyBalanceLine,
  custodyLabel,
  myCustodyLine,
  type StaffCustody,
} from '@/core/projects/site/custody'
import { useSetting } from '@/store/views/settings'
import { Card } from '@/ui/page/Card'
import { BalanceCard, SumLine } from '@/ui/panels/figures'
import { MoneyColumn } from '@/ui/text/MoneyColumn'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * A null custody means that there is none, while undefined figures mean that they are still on
 * their way.
 */
type CustodyCardProps = {
  custody: StaffCustody | null
  figures: CustodyFigures | undefined
  /** False where somebody else than the holder reads it. */
  self?: boolean
}

const WORDS = {
  his: { fed: 'استلم', spent: 'صرف', returned: 'أرجع للشركة' },
  own: { fed: 'استلمت', spent: 'صرفت', returned: 'أرجعت للشركة' },
} as const

/** What a custody's holder has in hand. */
export function CustodyCard({ custody, figures, self = true }: CustodyCardProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  // Comes before the test of the figures: without a custody there are none to wait for, and the
  // card would stay on loading.
  if (!custody) {
    return (
      <Card style={styles.none}>
        <Text bold>عهدتي</Text>
        <Muted>لا عهدة باسمك بعد. يفتحها صاحب النشاط من عهدة الموظفين.</Muted>
      </Card>
    )
  }
  const name = self ? 'عهدتي' : custodyLabel(custody.holderName)
  // A closed custody keeps its card and its figures, and is marked in the caption.
  const caption = custody.closedAt ? `${name} (مقفلة)` : name
  if (!figures) {
    return (
      <Card style={styles.none}>
        <Text bold>{caption}</Text>
        <Muted>جارٍ التحميل…</Muted>
      </Card>
    )
  }

  const { balance, fed, spent, returned } = figures
  // The amount is shown without its sign, so a balance of −20 reads as 20 in the debt tone, and
  // lineOf says in words which way it is owed.
  const tone = balance < 0 ? c.debt : undefined
  const words = WORDS[self ? 'own' : 'his']
  const lineOf = self ? myCustodyLine : custodyBalanceLine
  // Returned and the limit are left out when they are zero, while fed and spent stand even then.
  const lines = [
    { label: words.fed, amount: fed },
    { label: words.spent, amount: spent },
    ...(returned > 0 ? [{ label: words.returned, amount: returned }] : []),
    ...(custody.limit ? [{ label: 'حد العهدة', amount: custody.limit }] : []),
  ]
  return (
    <BalanceCard label={caption} amount={Math.abs(balance)} tone={tone}>
      <Text size={13} align="center" tone={tone ?? c.inkSoft}>
        {lineOf(balance, decimals)}
      </Text>
      <View style={[styles.lines, { borderColor: c.ruleSoft }]}>
        <MoneyColumn amounts={lines.map(({ amount }) => amount)}>
          {lines.map((line) => (
            <SumLine key={line.label} {...line} />
          ))}
        </MoneyColumn>
      </View>
    </BalanceCard>
  )
}

const styles = StyleSheet.create({
  none: { gap: 4 },
  lines: {
    alignSelf: 'stretch',
    gap: 4,
    marginTop: 10,
    paddingTop: 10,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
})
