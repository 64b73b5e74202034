/*
 * Lets a member choose how the current device prints: two switches for printing right after a
 * save, and a paper size that either follows the shop's or overrides it. Each change goes straight
 * to update from useDevicePrint, so the page has no save step. The paper that results, the
 * device's own or else the shop's, is handed to TestPrint, so a trial page comes out on the paper
 * the picker shows.
 */
import { StyleSheet } from 'react-native'

import { isRollPaper, PAPER_LABEL, PAPERS } from '@/core/settings/papers'
import { useDevicePrint } from '@/features/print/deviceSettings'
import { PadsRow } from '@/features/settings/pads/PadsRow'
import { SettingsPage } from '@/features/settings/SettingsPage'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { Card } from '@/ui/page/Card'
import { Picker } from '@/ui/pickers/Picker'
import { Group, Section } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'
import { TestPrint } from './TestPrint'

const DIALOG_HINT = 'على Android تظهر نافذة الطباعة في كل مرة.'

/**
 * Picker value that stands for having no paper of the device's own. It must differ from every
 * entry in PAPERS, because onChange turns it back into undefined, and undefined is what makes the
 * page fall back to shopPaper.
 */
const AS_THE_BUSINESS = 'shop'

/**
 * Built once at load, since it depends on nothing from the component. The option for following the
 * shop is added at render instead, because its label names the shop's current paper.
 */
const PAPER_OPTIONS = PAPERS.map((paper) => ({
  value: paper,
  label: PAPER_LABEL[paper],
  detail: isRollPaper(paper) ? 'شريط حراري' : 'ورق عادي',
}))

/** How this phone prints for the open business. Any member may choose: nothing here leaves the phone. */
export function PrintingSettings() {
  const { c } = useTheme()
  const [device, update] = useDevicePrint()
  const shopPaper = useSetting('paper')
  // Decides only whether PadsRow is shown. The switches, the paper and the test page stay open to
  // members without this right.
  const { manageSettings } = useCapabilities()
  return (
    <SettingsPage
      title="الطباعة على هذا الجهاز"
      subtitle="تُحفظ على هذا الجهاز فقط، ولا تغيّر الإعدادات العامة"
    >
      <Section>بعد الحفظ</Section>
      <Group>
        <Toggle
          label="اطبع الفاتورة تلقائيًا بعد الحفظ"
          hint={DIALOG_HINT}
          value={device.autoInvoice}
          onChange={(autoInvoice) => update({ autoInvoice })}
        />
        <Toggle
          divided
          label="اطبع الإيصال تلقائيًا بعد تسجيل الدفعة"
          hint={DIALOG_HINT}
          value={device.autoReceipt}
          onChange={(autoReceipt) => update({ autoReceipt })}
        />
      </Group>

      <Section>الورق والطابعة</Section>
      <Card>
        <Picker
          label="مقاس الورق على هذا الجهاز"
          title="على أي ورق يطبع هذا الجهاز؟"
          hint="ملف PDF المرسَل بواتساب يبقى على الورق العام، فلا يصل الزبون إيصال بعرض شريط حراري."
          flow={false}
          options={[
            { value: AS_THE_BUSINESS, label: `كالإعداد العام (${PAPER_LABEL[shopPaper]})` },
            ...PAPER_OPTIONS,
          ]}
          value={device.paper ?? AS_THE_BUSINESS}
          onChange={(paper) => update({ paper: paper === AS_THE_BUSINESS ? undefined : paper })}
        />
      </Card>
      <Text size={12.5} tone={c.inkSoft} style={[styles.note, { backgroundColor: c.paperAlt }]}>
        على Android تظهر نافذة الطباعة في كل مرة، ويُختار الورق والطابعة منها. الشريط الحراري يتبع الورق
        المختار في النافذة.
      </Text>
      {manageSettings && <PadsRow />}
      <TestPrint device={device} paper={device.paper ?? shopPaper} />
    </SettingsPage>
  )
}

const styles = StyleSheet.create({ note: { marginTop: 14, padding: 14, borderRadius: radius } })
