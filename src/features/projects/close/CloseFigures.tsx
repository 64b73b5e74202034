/*
 * Lays out the figures of a closing from top to bottom: money received, money spent with its parts
 * by kind, the company's own equipment, the fee, and the result. The amounts arrive already
 * summed, and the one sum made here takes the returned money off the received. One table gives
 * both the order of the kinds and their names.
 */
import { StyleSheet, View } from 'react-native'

import type { sumOfProjects } from '@/core/projects/close/periodClose'
import type { CostKind } from '@/core/projects/costKinds'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { CloseLine, ReceivedLine, ResultLine } from './CloseLine'

/** As this page calls them, and in its order. */
const KINDS: readonly (readonly [CostKind, string])[] = [
  ['materials', 'مواد'],
  ['labour', 'عمالة'],
  ['equipment', 'معدات'],
  ['subcontract', 'مقاولون فرعيون'],
  ['other', 'أخرى'],
]

/**
 * Built from the same table, so a label looked up elsewhere matches the one shown here.
 */
const KIND_LABEL = new Map(KINDS)

/**
 * A kind missing from the table gives an empty label instead of failing.
 */
export const closeKindLabel = (kind: CostKind) => KIND_LABEL.get(kind) ?? ''

/** What came in, went out and was earned: of one project, or of all together. */
export function CloseFigures({ figures }: { figures: ReturnType<typeof sumOfProjects> }) {
  const { c } = useTheme()
  // With 100 received and 30 returned, the first line shows 70 and the part below it 30. Returned
  // money, kinds and own equipment are left out at zero, while the main lines stay.
  const { received, returned, spent, byKind, ownEquipment, fee, profit } = figures
  return (
    <>
      <ReceivedLine label="المستلم من العميل" amount={received - returned} tone={c.paid} />
      {returned !== 0 && <CloseLine part label="منه مُرجَع للعميل" amount={returned} />}
      <CloseLine label="المصروف" amount={spent} tone={c.debt} />
      {KINDS.map(([kind, label]) =>
        byKind[kind] === 0 ? null : <CloseLine key={kind} part label={label} amount={byKind[kind]} />,
      )}
      {ownEquipment !== 0 && <CloseLine label="معدات الشركة (تحميل)" amount={ownEquipment} />}
      <CloseLine label="الأتعاب والإيراد" amount={fee} />
      <ResultLine gain="الربح" loss="الخسارة" amount={profit} />
    </>
  )
}

/**
 * A hairline in the theme's rule colour, the thinnest line the screen can draw.
 */
export function Rule() {
  const { c } = useTheme()
  return <View style={[styles.rule, { borderColor: c.rule }]} />
}

const styles = StyleSheet.create({ rule: { borderTopWidth: StyleSheet.hairlineWidth } })
