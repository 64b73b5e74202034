/** All styles: what is there of them, what runs out, and what sold by size and colour. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { newStyle } from '@/features/catalogue/styles/StyleRow'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { useCapabilities } from '@/store/team/capabilities'
import { useViewAs } from '@/store/writes/viewAs'
import { IconButton } from '@/ui/controls/IconButton'
import { Segmented } from '@/ui/controls/Segmented'
import { LineIcon } from '@/ui/icons/LineIcon'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { TourAnchor } from '@/ui/page/tourSlots'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { SalesOverview } from './SalesOverview'
import { StockOverview } from './StockOverview'

/**
 * The const assertion keeps the values literal, so the type of the face state below is exactly
 * 'stock' or 'sales' and follows this list when it changes.
 */
const FACES = [
  { value: 'stock', label: 'المخزون' },
  { value: 'sales', label: 'المبيعات' },
] as const

export function VariantsScreen() {
  const { c } = useTheme()
  const { seeReports } = useCapabilities()
  // One answer governs both ways to make a new style, the plus in the header and the button of the
  // empty stock list, so whoever views as another gets neither.
  const mayWrite = useViewAs() === null
  // The choice outlives the right to see it. If seeReports is withdrawn while the sales face is
  // open, the switch disappears and the condition below falls back to the stock, because it asks
  // for the right again and not only for the face.
  const [face, setFace] = useState<(typeof FACES)[number]['value']>('stock')
  return (
    <Screen>
      <PageHeader
        title="المقاسات والألوان"
        subtitle="المخزون والمبيعات حسب المقاس واللون"
        back
        action={
          mayWrite && (
            <TourAnchor id="variants.new">
              <IconButton label="صنف بمقاسات وألوان" onPress={newStyle}>
                <LineIcon name="plus" size={20} color={c.inkSoft} />
              </IconButton>
            </TourAnchor>
          )
        }
      />
      {seeReports && (
        <TourAnchor id="variants.view">
          <View style={styles.faces}>
            <Segmented options={FACES} value={face} onChange={setFace} />
          </View>
        </TourAnchor>
      )}
      {seeReports && face === 'sales' ? (
        <SalesOverview />
      ) : (
        <StockOverview onNew={mayWrite ? newStyle : undefined} />
      )}
      <ModuleTour id="variants" />
    </Screen>
  )
}

const styles = StyleSheet.create({ faces: { paddingHorizontal: 16, paddingBottom: 12 } })
