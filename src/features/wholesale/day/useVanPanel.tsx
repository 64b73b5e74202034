/** The goods in a rep's van: loaded in the morning, counted at night, and what is missing taken out of the stock. */
import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { counted, NOUNS } from '@/core/values/counted'
import type { SalesRep } from '@/core/wholesale/reps'
import type { VanSheet } from '@/core/wholesale/vanLoads'
import { useCapabilities } from '@/store/team/capabilities'
import { useVanSheet } from '@/store/views/wholesale'
import { ActionTile } from '@/ui/controls/ActionTile'
import type { StackedPanel } from '@/ui/panels/PanelStack'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { CountSheet } from './CountSheet'
import { LoadSheet } from './LoadSheet'
import { ShortfallFoot } from './ShortfallFoot'
import { VanLine } from './VanLine'

/**
 * Both parts come from one hook because the tiles inside the panel open the sheets, through the
 * `open` state they share. They are absent together and present together.
 */
type VanPart = {
  /** Absent while the van's load is on its way to this device. */
  readonly panel?: StackedPanel
  /**
   * Present even while no sheet is open; both conditions inside it are then false and it draws
   * nothing.
   */
  readonly sheet?: ReactNode
}

export function useVanPanel(rep: SalesRep): VanPart {
  const van = useVanSheet(rep.uid)
  const { manageCatalogue, seeReports } = useCapabilities()
  const [open, setOpen] = useState<'load' | 'count'>()
  const close = () => setOpen(undefined)
  // This stands below all the hooks, so they run in the same order before and after the van
  // arrives.
  if (!van) return {}

  const { load, sheet } = van
  const { rows, counted: isCounted, shortItems } = sheet
  // A shortfall that has been booked still counts as short when shortItems is 0, which keeps the
  // foot on the page after the booking.
  const isShort = shortItems > 0 || Boolean(load?.shortBookedAt)
  // The foot needs both rights, a finished count and a shortfall. A count with nothing missing
  // shows the verdict alone.
  const mayBook = manageCatalogue && seeReports && isCounted && isShort
  // The strong tile marks the next step: loading while there is no load, counting once there is a
  // load but no count, and neither after that.
  const tiles = (
    <View style={styles.top}>
      <View style={styles.tiles}>
        <ActionTile icon="box" label="حمّل السيارة" strong={!load} onPress={() => setOpen('load')} />
        <ActionTile
          icon="checklist-minimalistic"
          label="الجرد آخر اليوم"
          strong={Boolean(load) && !isCounted}
          onPress={() => setOpen('count')}
        />
      </View>
      {isCounted && <Verdict sheet={sheet} />}
    </View>
  )
  // The tiles are a row of their own at the top, so the van can be loaded even when there are no
  // goods to list and the hint says so. Product rows are keyed by product id, so each product may
  // stand in `rows` only once.
  return {
    panel: {
      key: 'van',
      tourId: 'repDay.van',
      head: {
        title: 'حمولة السيارة',
        icon: 'delivery',
        tone: 'neutral',
        hint: rows.length === 0 ? 'لم تُحمَّل السيارة اليوم' : undefined,
      },
      rows: [
        { key: 'tiles', draw: () => tiles },
        ...rows.map((row) => ({ key: row.productId, draw: () => <VanLine row={row} /> })),
        ...(mayBook
          ? [{ key: 'foot', draw: () => <ShortfallFoot rep={rep} sheet={sheet} load={load} /> }]
          : []),
      ],
    },
    sheet: (
      <>
        {open === 'load' && <LoadSheet rep={rep} loaded={load?.load} onClose={close} />}
        {open === 'count' && <CountSheet rep={rep} back={load?.back} onClose={close} />}
      </>
    ),
  }
}

/**
 * Tells how many products are short, not how many pieces: two products lacking ten pieces each
 * read as two.
 */
function Verdict({ sheet: { shortItems } }: { sheet: VanSheet }) {
  const { c } = useTheme()
  const isShort = shortItems > 0
  return (
    <Text bold size={14} tone={isShort ? c.debt : c.paid}>
      {isShort ? `عجز في ${counted(shortItems, NOUNS.product)}` : 'الراجع مطابق للمتوقع'}
    </Text>
  )
}

const styles = StyleSheet.create({
  top: { gap: 14, paddingHorizontal: 14, paddingBottom: 14 },
  tiles: { flexDirection: 'row', gap: 8 },
})
