/*
 * Shows one stored stamp or signature and saves each edit by itself, with no button to confirm.
 * The outer component decides whether there is a record to show, and the inner one lays out its
 * picture, default mark, name, placement, size and deletion. Edits pass through one helper that
 * writes the whole record with the changed fields laid over it. What is shown then comes from the
 * record handed down, except for the name being typed, which is held back until typing pauses.
 */
import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'

import { deleteStamp, saveStamp } from '@/books/settings/saveStamp'
import type { RecordId } from '@/core/records/record'
import { STAMP_KIND_LABEL, STAMP_PLACEMENTS, type StampRecord } from '@/core/settings/stamp'
import { SettingsPage } from '@/features/settings/SettingsPage'
import { useDebouncedText } from '@/features/settings/useDebouncedText'
import { useRecord } from '@/store/state/snapshot'
import { useRecordImage } from '@/store/views/recordImages'
import { Button } from '@/ui/controls/Button'
import { Chip } from '@/ui/controls/Chip'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { AskedDeletion } from '@/ui/notices/AskedDeletion'
import { alertRefusal } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { goBack } from '@/ui/page/goBack'
import { StatePage } from '@/ui/page/StatePage'
import { useUntilLeft } from '@/ui/page/useUntilLeft'
import { Muted } from '@/ui/text/Muted'
import { Stage } from './Stage'
import { StampSize } from './StampSize'

const GONE = { icon: 'zoom', title: 'هذا الختم غير موجود', body: 'ربما حُذف من جهاز آخر.' } as const

export function StampPage({ id }: { id: RecordId }) {
  const stamp = useUntilLeft(id, useRecord('stamps', id))
  // Null and undefined part ways here: only null gets the notice that the record is gone, while
  // undefined gives a page with the title and no notice. Folding the two into one would call a
  // stamp missing before that is known.
  return stamp ? <Stamp stamp={stamp} /> : <StatePage title="ختم" empty={stamp === null ? GONE : undefined} />
}

/**
 * Saving `{ placement }` keeps the name, scale and the rest as they stand in the record passed in.
 * A refusal ends in an alert and the promise still resolves, which is why callers can drop it with
 * `void`.
 */
const change = (stamp: StampRecord, fields: Partial<StampRecord>) =>
  saveStamp({ ...stamp, ...fields }).catch((error: unknown) => alertRefusal(error))

function Stamp({ stamp }: { stamp: StampRecord }) {
  const { name, kind, assetId, isDefault, placement } = stamp
  const label = STAMP_KIND_LABEL[kind]
  const source = useRecordImage(assetId)
  // A name of blanks alone is not saved, so the record keeps its last name while the field stands
  // empty. Otherwise the ends are trimmed: " Main " is stored as "Main".
  const [typed, setTyped] = useDebouncedText(name, (text) => {
    if (text.trim()) void change(stamp, { name: text.trim() })
  })
  // The title takes the stored name and not the typed one, so it changes after a save and not at
  // each keystroke.
  return (
    <SettingsPage title={name} subtitle={label}>
      <View style={styles.page}>
        <Stage height={200}>
          {source ? (
            <Image
              source={source}
              contentFit="contain"
              accessibilityLabel={`معاينة «${name}»`}
              style={styles.picture}
            />
          ) : (
            <Muted align="center">لم تصل الصورة بعد، ستظهر حين يعود الاتصال.</Muted>
          )}
        </Stage>
        {isDefault ? (
          <View style={styles.badge}>
            <Chip tone="paid">يُطبع على كل مستند جديد تلقائيًا</Chip>
          </View>
        ) : (
          <Button variant="soft" onPress={() => void change(stamp, { isDefault: true })}>
            {`اجعله ${label} الافتراضي`}
          </Button>
        )}
        <Card style={styles.card}>
          <Field label="الاسم" hint="لتمييزه عن غيره، لا يُطبع على المستند.">
            <Input value={typed} onChangeText={setTyped} maxLength={60} />
          </Field>
          <Field label="المكان على المستند">
            <Segmented
              options={STAMP_PLACEMENTS}
              value={placement}
              onChange={(chosen) => void change(stamp, { placement: chosen })}
            />
          </Field>
        </Card>
        <StampSize stamp={stamp} source={source} onChange={(scale) => void change(stamp, { scale })} />
        <AskedDeletion
          label="حذف"
          question={`حذف «${name}»؟`}
          consequence="يُحذف من حسابك ومن هذا الجهاز. المستندات المطبوعة سابقًا لا تتأثر."
          remove={() => deleteStamp(stamp)}
          onDeleted={() => goBack('/settings/stamps')}
        />
      </View>
    </SettingsPage>
  )
}

const styles = StyleSheet.create({
  page: { gap: 14 },
  picture: { width: '100%', height: '100%' },
  badge: { alignItems: 'flex-start' },
  card: { gap: 12 },
})
