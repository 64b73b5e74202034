/*
 * Gives a short panel of styles above the products, with a button that starts a new one. It takes
 * the products from its caller and the styles from the store, and needs both to work out the
 * figures of each row.
 */
import { router } from 'expo-router'

import type { Product } from '@/core/catalogue/product'
import { styleTotals } from '@/core/catalogue/styleStock'
import type { Rows } from '@/core/records/lists'
import { useStyles } from '@/store/views/styles'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { newStyle, StyleRow } from './StyleRow'

/** The panel stands over the search of a long list, and must not push it off the screen. */
const MOST_SHOWN = 3

/**
 * Constant, as `newStyle` needs nothing from the component.
 */
const ADD = {
  label: 'صنف',
  kind: 'add',
  accessibilityLabel: 'صنف بمقاسات وألوان',
  onPress: newStyle,
} as const

/** The styles among the products. */
export function StylesPanel({ products }: { products: Rows<Product> }) {
  const { c } = useTheme()
  const list = useStyles()
  // Nothing is drawn until both lists are there. An empty list of styles still draws the panel,
  // with a hint and the button to add; a list of five draws three rows and one that leads to the
  // rest, under a count of 5.
  if (!list || !products) return null
  return (
    <Panel title="الأصناف بمقاسات وألوان" icon="tag-price" count={list.length} action={ADD}>
      {list.length === 0 && <Quiet>أنشئ الصنف مرة واحدة بمقاساته وألوانه.</Quiet>}
      {list.slice(0, MOST_SHOWN).map((style) => (
        <StyleRow key={style.id} style={style} figures={styleTotals(style, products)} />
      ))}
      {list.length > MOST_SHOWN && (
        <PanelRow
          title="المقاسات والألوان"
          onPress={() => router.push('/variants')}
          trailing={<LineIcon name="forward" color={c.muted} />}
        />
      )}
    </Panel>
  )
}
