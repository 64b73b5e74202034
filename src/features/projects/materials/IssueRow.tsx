/*
 * Shows one issue of a project's materials as a row: its title and day, its goods in one sentence,
 * and links to print or delete it. The goods come from toldLines, and the catalogue is consulted
 * only for their packs. Deleting is left to the parent, which withholds onRemove where it is not
 * possible.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { withUnit } from '@/core/catalogue/unitWords'
import { toldLines } from '@/core/projects/site/siteIssueSheet'
import { issueTitle, type SiteIssueView } from '@/core/projects/site/siteMaterials'
import { byId } from '@/core/records/lists'
import { formatDayShort } from '@/core/values/days'
import { useCapabilities } from '@/store/team/capabilities'
import { useProducts } from '@/store/views/lists'
import { TextLink } from '@/ui/forms/TextLink'
import { Amount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type IssueRowProps = {
  issue: SiteIssueView
  /**
   * Stops only the delete link; the note can still be printed.
   */
  disabled: boolean
  /** Absent where it cannot be deleted here. */
  onRemove: (() => void) | undefined
}

export function IssueRow({ issue, disabled, onRemove }: IssueRowProps) {
  const { c } = useTheme()
  const { seeCost } = useCapabilities()
  const { id, date, direction, value } = issue
  const products = byId(useProducts())
  // Name, quantity and unit are those of the line itself, so a line whose product is not found in
  // the list is still told in full, only without packs.
  const goods = toldLines(issue).map(({ productId = '', name, qty, unit }) => {
    const product = products.get(productId)
    // The packs of today are of today's unit.
    const packs = product?.unit === unit ? product?.packs : undefined
    // Packs are passed on only if the product still has the line's unit. Were it now counted in
    // kilos, a pack of 20 would mean 20 kilos and misstate a line of bags.
    return `${name} ${withUnit(qty, { unit, packs })}`
  })
  return (
    <View style={[styles.row, { borderColor: c.ruleSoft }]}>
      <View style={styles.line}>
        <Text bold size={14} grow>{`${issueTitle(issue)} · ${formatDayShort(date)}`}</Text>
        {seeCost && <Amount value={value} tone={direction === 'back' ? c.paid : undefined} />}
      </View>
      <Muted size={12.5}>{goods.join('، ')}</Muted>
      <View style={styles.links}>
        <TextLink
          label="اطبع الإذن"
          onPress={() => router.push({ pathname: '/site-issue/[id]', params: { id } })}
        />
        {onRemove && <TextLink label="حذف" tone="debt" disabled={disabled} onPress={onRemove} />}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { gap: 4, paddingHorizontal: 14, paddingVertical: 12, borderTopWidth: StyleSheet.hairlineWidth },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  links: { flexDirection: 'row', columnGap: 20, marginTop: 4 },
})
