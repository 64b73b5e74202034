/*
 * Shows what is held at a project's site, a row for each product with its quantity and unit, and a
 * button for sending goods back. The caller holds all the state: it passes the held items and
 * decides through onReturn whether the button is there. The hint of a row joins the quantity in
 * parts with the value, and the value is added only for someone who may see costs.
 */
import { StyleSheet, View } from 'react-native'

import { inParts } from '@/core/catalogue/unitWords'
import type { SiteHeldItem } from '@/core/projects/site/siteMaterials'
import { byId } from '@/core/records/lists'
import { formatCount } from '@/core/values/counted'
import { useCapabilities } from '@/store/team/capabilities'
import { useProducts } from '@/store/views/lists'
import { useMoneyText } from '@/store/views/moneyText'
import { Button } from '@/ui/controls/Button'
import { StatementRow } from '@/ui/panels/statement'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * SiteMaterials leaves onReturn undefined for a user who may not issue, and while a form is
 * already open, which takes the button away.
 */
type OnSiteProps = { held: readonly SiteHeldItem[]; onReturn: (() => void) | undefined }

/** The goods that should be on the site now, from which alone something can come back. */
export function OnSite({ held, onReturn }: OnSiteProps) {
  const { c } = useTheme()
  const { seeCost } = useCapabilities()
  const written = useMoneyText()
  // A held item carries the product's id and not its record, which inParts needs, so the record is
  // looked up here.
  const products = byId(useProducts())
  return (
    <View style={[styles.box, { backgroundColor: c.cardAlt }]}>
      <Text bold size={13} tone={c.inkSoft} style={styles.caption}>
        في الموقع الآن
      </Text>
      {held.map(({ productId, name, qty, unit, value }) => (
        <StatementRow
          key={productId}
          label={name}
          value={formatCount(qty)}
          symbol={unit}
          hint={[inParts(qty, products.get(productId)), seeCost && written(value)]
            .filter(Boolean)
            .join(' · ')}
        />
      ))}
      {onReturn && (
        <Button variant="secondary" onPress={onReturn} style={styles.action}>
          إرجاع للمخزن
        </Button>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  box: { marginHorizontal: 14, marginBottom: 14, paddingVertical: 10, borderRadius: 12 },
  caption: { paddingHorizontal: 14 },
  action: { marginHorizontal: 14, marginTop: 6 },
})
