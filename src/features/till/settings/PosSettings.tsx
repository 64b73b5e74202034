/*
 * Lays out the settings page of the till from three independent parts. The rows for this device
 * write to the till's preferences as soon as a control changes, with no button to save. The rules
 * for the whole business are mounted only for somebody who may manage settings, while
 * `ApprovalCodes` is always mounted and decides for itself whether to draw anything.
 */
import { router } from 'expo-router'
import { StyleSheet } from 'react-native'

import { useDevicePrint } from '@/features/print/deviceSettings'
import { SettingsPage } from '@/features/settings/SettingsPage'
import { useCapabilities } from '@/store/team/capabilities'
import { usePosPrefs } from '@/store/till/prefs'
import { Segmented } from '@/ui/controls/Segmented'
import { Group, Section } from '@/ui/settings/Group'
import { Row, Stacked, Toggle } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import { ApprovalCodes } from './ApprovalCodes'
import { TillRules } from './TillRules'

/**
 * `as const` keeps each value a literal type, so what `Segmented` hands back is one of these three
 * and not just any string. `sheet` is also what shows while nothing has been chosen.
 */
const RECEIPT_PAPERS = [
  { value: 'sheet', label: 'مثل الفواتير' },
  { value: '80mm', label: 'رول 80 مم' },
  { value: '58mm', label: 'رول 58 مم' },
] as const

/**
 * `compact` is selected until a size has been chosen.
 */
const TILE_SIZES = [
  { value: 'compact', label: 'صغيرة، أصناف أكثر' },
  { value: 'large', label: 'كبيرة، للمس' },
] as const

/** How the till works: on this device, in the whole business, and whose PIN lets a seller go beyond its limits. */
export function PosSettings() {
  // Guards only the business rules. A cashier without this right still gets the device rows, since
  // those touch nothing beyond his device.
  const { manageSettings } = useCapabilities()
  return (
    <SettingsPage title="نقطة البيع" subtitle="البيع السريع بالمسح واللمس">
      <Section>على هذا الجهاز</Section>
      <DeviceRows />
      <Muted size={12} style={styles.note}>
        قارئ الباركود بالبلوتوث أو بالسلك يعمل كلوحة مفاتيح: وصّله وامسح في نقطة البيع، بلا إعداد. وزر الكاميرا
        بجانب البحث يمسح بكاميرا الهاتف.
      </Muted>
      {manageSettings && <TillRules />}
      <ApprovalCodes />
    </SettingsPage>
  )
}

/**
 * Each control passes `change` an object with its own key alone. An absent preference is shown by
 * its fallback, and that fallback is not written back.
 */
function DeviceRows() {
  const [prefs, change] = usePosPrefs()
  // Stands in for `printAfterSale` while that is unset. With `autoInvoice` on and `printAfterSale`
  // stored as false the toggle shows off, because `??` gives way only to null or undefined.
  const [{ autoInvoice }] = useDevicePrint()
  return (
    <Group>
      <Toggle
        label="اطبع الإيصال بعد كل بيع"
        hint="يمكن تغييره في شاشة الدفع لكل بيع."
        value={prefs.printAfterSale ?? autoInvoice}
        onChange={(printAfterSale) => change({ printAfterSale })}
      />
      <Toggle
        divided
        label="صوت عند المسح"
        hint="صفّارة قصيرة لكل صنف يُضاف، وصوت منخفض إن لم يُعرف الباركود. الاهتزاز يبقى في الحالتين."
        value={prefs.sound ?? true}
        onChange={(sound) => change({ sound })}
      />
      <Stacked
        divided
        label="ورق إيصال نقطة البيع"
        hint="على ورق الفواتير نفسه ما لم تختر رولًا حراريًا لإيصال قصير."
      >
        <Segmented
          options={RECEIPT_PAPERS}
          value={prefs.receiptPaper ?? 'sheet'}
          onChange={(receiptPaper) => change({ receiptPaper })}
        />
      </Stacked>
      <Stacked divided label="حجم مربعات الأصناف">
        <Segmented
          options={TILE_SIZES}
          value={prefs.tiles ?? 'compact'}
          onChange={(tiles) => change({ tiles })}
        />
      </Stacked>
      <Row
        divided
        icon="printer-minimalistic"
        label="الطابعة على هذا الجهاز"
        onPress={() => router.push('/settings/printing')}
      />
    </Group>
  )
}

const styles = StyleSheet.create({ note: { marginTop: 8 } })
