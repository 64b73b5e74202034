/*
 * Shows one settings row that leads to the page of pre-printed pads and names the papers whose pad
 * is on.
 */
import { router } from 'expo-router'
import { View } from 'react-native'
import { padOnFor, SHEETS } from '@/core/settings/pads'
import { PAPER_LABEL } from '@/core/settings/papers'
import { useSetting } from '@/store/views/settings'
import { Group } from '@/ui/settings/Group'
import { Row } from '@/ui/settings/rows'

/** The way to the pre-printed pads, which tells the papers that have one in use. */
export function PadsRow() {
  const stationery = useSetting('stationery')
  // Filtering keeps the order of `SHEETS`. With no pad on, the joined text is empty and becomes
  // `undefined`, so the row gets no value at all.
  const inUse = SHEETS.filter((sheet) => padOnFor({ stationery }, sheet))
  return (
    <View style={{ marginTop: 12 }}>
      <Group>
        <Row
          label="الورق المطبوع مسبقًا"
          hint="ورق بترويستك، تُطبع المستندات في فراغه"
          value={inUse.map((sheet) => PAPER_LABEL[sheet]).join('، ') || undefined}
          onPress={() => router.push('/settings/documents/pads')}
        />
      </Group>
    </View>
  )
}
