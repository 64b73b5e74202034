/*
 * Takes a picture of a stamp or signature, previews it with the paper removed and saves it under a
 * name. useNewStamp holds the state: pick brings in a photo, the sliders replace ink, and preview
 * carries the resulting picture with a verdict on it. Until there is a photo, the page offers
 * little more than the stage and the two pick buttons; the adjustments, the name and the save
 * button follow once there is one. While phase is set, the buttons are locked.
 */
import { Image } from 'expo-image'
import { ActivityIndicator, StyleSheet, View } from 'react-native'

import { STAMP_KIND_LABEL, type StampKind } from '@/core/settings/stamp'
import { DEFAULT_INK } from '@/core/settings/stampInk'
import { SettingsPage } from '@/features/settings/SettingsPage'
import { Button } from '@/ui/controls/Button'
import { Slider } from '@/ui/controls/Slider'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { Stage } from './Stage'
import { useNewStamp } from './useNewStamp'

/**
 * Shown on the stage only while nothing is running and there is no preview. The Record type makes
 * the compiler ask for a hint whenever a kind is added.
 */
const HINTS: Readonly<Record<StampKind, string>> = {
  stamp: 'صوّر الختم على ورقة بيضاء، من فوقه مباشرة.',
  signature: 'وقّع على ورقة بيضاء وصوّر التوقيع وحده.',
}

/**
 * Looked up by preview.verdict once 'ok' is ruled out, so each other verdict needs a text here.
 * The two call for opposite moves of the paper slider: 'empty' means too much was taken away and
 * also blocks saving, while 'flooded' means paper was left in and only warns.
 */
const WARNINGS = {
  empty: 'لم يبق حبر تقريبًا، أنزل «حساسية الورق» أو ارفع «قوة الحبر».',
  flooded: 'بقي الورق مع الحبر، ارفع «حساسية الورق» قليلًا.',
}

/**
 * Adds the sign and does no scaling. The level is already in these units, from 2 to 30, but boost
 * is kept as a fraction: 0.35 is shown as 35, and sliding to 40 stores 0.4. Rounding on the way
 * out is needed because 0.55 * 100 gives 55.00000000000001.
 */
const inPercent = (value: number) => `${value}%`

/** Lifts a stamp or a signature off a photo of it. */
export function NewStamp({ kind }: { kind: StampKind }) {
  const { c } = useTheme()
  // Used in the title and on the save button, and as the placeholder while the name is empty.
  const label = STAMP_KIND_LABEL[kind]
  const stamp = useNewStamp(kind)
  // setInk replaces the whole value, so each slider spreads ink first; without that, moving one
  // would lose the other's setting. The reset button passes DEFAULT_INK and so puts both back at
  // once.
  const { photo, ink, setInk, name, setName, error, phase, preview, pick, save } = stamp
  // Covers both picking and saving. The stage asks for 'picking' by name instead, so the preview
  // gives way to the spinner during a pick but stays in view during a save.
  const isBusy = phase !== undefined
  // Sliders are offered only when photo.prepared.paper is set. A picture that is already
  // transparent has no paper to lift, so a line of text takes their place, while naming and saving
  // work as usual.
  return (
    <SettingsPage title={`إضافة ${label}`}>
      <View style={styles.page}>
        <Stage height={240}>
          {phase === 'picking' && <ActivityIndicator aria-label="جارٍ التحميل" color={c.accent} />}
          {phase !== 'picking' && preview && (
            <Image
              source={preview.dataUrl}
              contentFit="contain"
              accessibilityLabel="معاينة الختم بعد إزالة الورق"
              style={styles.picture}
            />
          )}
          {!isBusy && !preview && <Muted align="center">{HINTS[kind]}</Muted>}
        </Stage>
        {preview && preview.verdict !== 'ok' && (
          <Text size={13} tone={c.warn}>
            {WARNINGS[preview.verdict]}
          </Text>
        )}
        <View style={styles.pair}>
          <Button
            variant="secondary"
            disabled={isBusy}
            icon={<FlatIcon name="camera" size={18} color={c.ink} />}
            onPress={() => pick('camera')}
            style={styles.half}
          >
            تصوير
          </Button>
          <Button
            variant="secondary"
            disabled={isBusy}
            icon={<FlatIcon name="gallery" size={18} color={c.ink} />}
            onPress={() => pick('photos')}
            style={styles.half}
          >
            من الصور
          </Button>
        </View>
        {photo && (
          <Card style={styles.card}>
            {photo.prepared.paper ? (
              <>
                <Slider
                  label="حساسية الورق"
                  value={ink.level}
                  min={2}
                  max={30}
                  format={inPercent}
                  onChange={(level) => setInk({ ...ink, level })}
                />
                <Muted size={12}>ارفعها لابتلاع ظل على الورقة، وأنزلها لإبقاء حبر خفيف.</Muted>
                <Slider
                  label="قوة الحبر"
                  value={Math.round(ink.boost * 100)}
                  min={0}
                  max={100}
                  step={5}
                  format={inPercent}
                  onChange={(boost) => setInk({ ...ink, boost: boost / 100 })}
                />
                <Muted size={12}>ادفع ما بقي نحو التشبّع، لختم باهت أو توقيع بقلم رصاص.</Muted>
              </>
            ) : (
              <Muted>هذه الصورة شفافة أصلًا، لا حاجة لإزالة الورق، سنقصّها ونصغّرها فقط.</Muted>
            )}
          </Card>
        )}
        {photo && (
          <Card>
            <Field label="الاسم" hint="لتمييزه عن غيره، لا يُطبع على المستند.">
              <Input value={name} onChangeText={setName} placeholder={label} maxLength={60} />
            </Field>
          </Card>
        )}
        <RefusalNote text={error} />
        {photo && (
          <>
            <Button
              busy={phase === 'saving'}
              disabled={isBusy || preview?.verdict === 'empty'}
              onPress={save}
            >
              {`احفظ ${label}`}
            </Button>
            <Button
              variant="ghost"
              disabled={isBusy}
              icon={<FlatIcon name="refresh-circle" size={18} color={c.inkSoft} />}
              onPress={() => setInk(DEFAULT_INK)}
            >
              أعد الضبط التلقائي
            </Button>
          </>
        )}
      </View>
    </SettingsPage>
  )
}

/**
 * The picture fills the stage, and contentFit="contain" keeps its proportions within it, so a wide
 * signature is not stretched or cut.
 */
const styles = StyleSheet.create({
  page: { gap: 14 },
  picture: { width: '100%', height: '100%' },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
  card: { gap: 6 },
})
