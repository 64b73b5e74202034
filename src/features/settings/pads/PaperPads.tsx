/** The paper that a business has had printed: which part of it is blank, and whether documents go onto it. */
import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { SheetPaper } from '@/core/settings/documentDesign'
import { padPaperToShow } from '@/core/settings/pads'
import { SettingsPage } from '@/features/settings/SettingsPage'
import { useSettings } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Segmented } from '@/ui/controls/Segmented'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { AskedDeletion } from '@/ui/notices/AskedDeletion'
import { NoticeRow } from '@/ui/notices/NoticeRow'
import { TitledNote } from '@/ui/notices/TitledNote'
import { Section } from '@/ui/settings/Group'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { PadCrop } from './PadCrop'
import { PadLayout } from './PadLayout'
import { type Pad, usePad } from './usePad'

/**
 * The values are the keys under which pads are stored, so each orientation has a pad of its own.
 */
const PAPERS: readonly { readonly value: SheetPaper; readonly label: string }[] = [
  { value: 'a4', label: 'A4' },
  { value: 'a4-landscape', label: 'A4 عرضي' },
  { value: 'a5', label: 'A5' },
  { value: 'a5-landscape', label: 'A5 عرضي' },
]

export function PaperPads() {
  return (
    <SettingsPage title="الورق المطبوع مسبقًا" subtitle="تقع مستنداتك في الفراغ الذي تتركه ترويسة ورقك">
      <Pads />
    </SettingsPage>
  )
}

function Pads() {
  const settings = useSettings()
  // The function form reads the settings at the first render only. A pad saved later doesn't move
  // the user to another paper.
  const [paper, setPaper] = useState(() => padPaperToShow(settings))
  // The key makes React build `OnePad` afresh for each paper. Without it the state inside
  // `usePad`, such as a notice about A4, would stay on screen under A5.
  return (
    <OnePad key={paper} paper={paper}>
      <Segmented options={PAPERS} value={paper} onChange={setPaper} />
    </OnePad>
  )
}

/** `children` choose among the papers. They are not there while a photo waits to be kept: it would be lost. */
function OnePad({ paper, children }: { paper: SheetPaper; children: ReactNode }) {
  // Called once here and handed down whole. A second call in a child would have its own pending
  // photo, phase and notice, and the parts would no longer agree.
  const pad = usePad(paper)
  const { pending, notice, dismiss, removePicture } = pad
  // Built once and placed in whichever of the three views is shown, so an outcome stays visible
  // when the view changes, for instance from cropping to layout after a photo is kept.
  const note = <NoticeRow notice={notice} onDismiss={dismiss} />
  // Comes before the look at the stored picture, so a replacement photo is cropped in the same way
  // as a first one. The old picture stays stored until `keep` saves the new one.
  if (pending) return <PadCrop pad={pad} pending={pending} note={note} />
  // The choice below hangs on the stored `imageAssetId`, not on the loaded image. The layout can
  // therefore appear while `pad.image` is still undefined; its search button waits for the image.
  return (
    <View style={styles.page}>
      {children}
      {pad.settings.imageAssetId ? (
        <>
          <PadLayout paper={paper} pad={pad} note={note} />
          <Section>صورة الورق</Section>
          <PhotoButtons pad={pad} />
          <AskedDeletion
            label="إزالة صورة الورق"
            question="إزالة صورة هذا الورق؟"
            consequence="تعود المستندات إلى الطباعة بترويستها وشعارها. تبقى الهوامش التي ضبطتها."
            remove={removePicture}
            onDeleted={dismiss}
          />
        </>
      ) : (
        <>
          <TitledNote title="صوّر ورقة فارغة واحدة من ورقك المطبوع">
            ضعها على سطح أغمق منها وصوّرها كاملة من فوقها. نجد الفراغ الذي فيها، ثم تعدّله بإصبعك وتجرّبه على
            الطابعة.
          </TitledNote>
          {note}
          <PhotoButtons pad={pad} />
        </>
      )}
    </View>
  )
}

/**
 * `pick` uses its argument as the phase too, which is why the button that was pressed shows as
 * busy while any phase disables both.
 */
function PhotoButtons({ pad: { phase, pick } }: { pad: Pad }) {
  const { c } = useTheme()
  return (
    <View style={styles.pair}>
      <Button
        variant="secondary"
        busy={phase === 'camera'}
        disabled={phase !== undefined}
        icon={<FlatIcon name="camera" size={18} color={c.ink} />}
        onPress={() => pick('camera')}
        style={styles.half}
      >
        تصوير
      </Button>
      <Button
        variant="secondary"
        busy={phase === 'photos'}
        disabled={phase !== undefined}
        icon={<FlatIcon name="gallery" size={18} color={c.ink} />}
        onPress={() => pick('photos')}
        style={styles.half}
      >
        من الصور
      </Button>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { gap: 14 },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
})
