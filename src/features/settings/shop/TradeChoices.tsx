/*
 * Sets the business's trade and, below it, switches on sections that come from other trades. The
 * two parts pass nothing to each other: both read the settings from the store and write through
 * changeSettings. The list of extra sections is worked out from the settings again at each render,
 * and nothing is kept here but whether that list is open.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { BUSINESS_TYPES, businessTypeOf } from '@/core/trade/businessTypes'
import { extraModulesFor, toggleModule } from '@/core/trade/modules'
import { BUSINESS_TYPE_ICON } from '@/features/onboarding/businessType/icons'
import { changeSettings } from '@/features/settings/changeSettings'
import { useModules, useSetting, useSettings } from '@/store/views/settings'
import { Hint } from '@/ui/forms/Hint'
import { IconTile } from '@/ui/icons/IconTile'
import { Card } from '@/ui/page/Card'
import { Picker } from '@/ui/pickers/Picker'
import { Group } from '@/ui/settings/Group'
import { Row, Toggle } from '@/ui/settings/rows'

const TRADES = BUSINESS_TYPES.map(({ id, label, example }) => ({ value: id, label, detail: example }))

/** The business's trade, and the sections of other trades that it switches on. */
export function TradeChoices() {
  return (
    <View style={styles.column}>
      <TradeCard />
      <ExtraSections />
    </View>
  )
}

function TradeCard() {
  const stored = useSetting('businessType')
  // Stays empty while no trade is stored, so the picker starts with nothing chosen and no icon is
  // drawn.
  const trade = stored && businessTypeOf({ businessType: stored })
  return (
    <Card style={styles.column}>
      <View style={styles.line}>
        {trade && <IconTile name={BUSINESS_TYPE_ICON[trade]} size={40} style={styles.icon} />}
        <View style={styles.rest}>
          <Picker
            label="نوع النشاط"
            title="ما نوع نشاطك؟"
            flow={false}
            options={TRADES}
            value={trade}
            onChange={(businessType) => changeSettings({ businessType })}
          />
        </View>
      </View>
      <Hint>يغيّر الكلمات والأقسام التي تظهر لك فقط، ولا يُحذف شيء من بياناتك.</Hint>
    </Card>
  )
}

function ExtraSections() {
  // The whole settings are needed: extraModulesFor works from them, and toggleModule starts from
  // the stored settings.modules, not from the enabled set below.
  const settings = useSettings()
  const enabled = new Set(useModules())
  const [isOpen, setOpen] = useState(false)
  const extras = extraModulesFor(settings)
  // Must stay below the hooks, since returning before one of them would change their order between
  // renders. Without extras the whole group is left out, not shown empty.
  if (extras.length === 0) return null

  // Counts through the extras instead of taking the size of the set, so an enabled module outside
  // this list is not counted. With three extras and two of them enabled, the row shows 2 even
  // while it is closed.
  const count = extras.filter(({ id }) => enabled.has(id)).length
  return (
    <Group>
      <Row
        label="أقسام إضافية"
        hint="أقسام من أنشطة أخرى تحتاجها أحيانًا"
        value={count > 0 ? `${count} مفعّلة` : 'لا شيء'}
        expanded={isOpen}
        onPress={() => setOpen(!isOpen)}
      />
      {isOpen &&
        extras.map(({ id, label, hint }) => (
          <Toggle
            key={id}
            divided
            label={label}
            hint={hint}
            value={enabled.has(id)}
            onChange={(isOn) => changeSettings({ modules: toggleModule(settings.modules, id, isOn) })}
          />
        ))}
    </Group>
  )
}

const styles = StyleSheet.create({
  column: { gap: 10 },
  line: { flexDirection: 'row', alignItems: 'flex-end', gap: 10 },
  icon: { marginBottom: 3 },
  rest: { flex: 1 },
})
