/** Reads barcodes with the camera, one after the other. What a code means, only its caller knows. */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { SCAN_ADD_PRODUCT, SCAN_NOT_FOUND } from '@/core/till/scanMiss'
import { now } from '@/platform/device/clock'
import { CodeCamera, openCameraSettings, useCameraAccess } from '@/platform/device/codeCamera'
import { Button } from '@/ui/controls/Button'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { PageSheet } from '@/ui/sheets/PageSheet'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'
import { openRepeatWindow } from './repeatWindow'
import { prepareScanSound, releaseScanSound } from './scanFeedback'

/** The name of what was found; or a miss, with words of its own or without. */
export type ScanOutcome = string | { readonly miss: string; readonly canAdd?: boolean } | undefined

/**
 * A caller that passes `words` replaces the whole set. The single props `sub`, `doneLabel`,
 * `missing` and `hit` each win over their counterpart here.
 */
export type ScanWords = {
  readonly sub: string
  readonly found: (name: string) => string
  readonly missing: string
  readonly done: string
}

type CameraScanProps = {
  /** Called once for each code, with its text. */
  onCode: (code: string) => ScanOutcome
  onClose: () => void
  words?: ScanWords
  title?: string
  sub?: string
  doneLabel?: string
  /** For a miss that says nothing of itself. */
  missing?: string
  /** The word before the name of a hit. */
  hit?: string
  /** Offered for a miss whose code may become a new product. */
  addNew?: (code: string) => void
  visible?: boolean
  /** Readies the sounds while it is open, for a caller that answers with them and has not done so itself. */
  withSound?: boolean
}

const BILL_WORDS: ScanWords = {
  sub: 'وجّه الكاميرا إلى الباركود. كل صنف يُمسح يُضاف إلى الفاتورة.',
  found: (name) => `أُضيف: ${name}`,
  missing: SCAN_NOT_FOUND,
  done: 'تم، ارجع إلى الفاتورة',
}

export function CameraScan({ visible = true, title = 'امسح بالكاميرا', ...scan }: CameraScanProps) {
  return (
    <PageSheet visible={visible} title={title} onClose={scan.onClose}>
      <Scanner {...scan} />
    </PageSheet>
  )
}

/**
 * The outcome is kept beside its code because `undefined` is itself a miss: only a missing `Read`
 * means that nothing has been scanned yet.
 */
type Read = { readonly code: string; readonly outcome: ScanOutcome }

function Scanner(props: Omit<CameraScanProps, 'visible' | 'title'>) {
  const { onCode, onClose, words = BILL_WORDS, sub, doneLabel, missing, hit, addNew, withSound } = props
  // The function is handed over uncalled, so React runs it on the first render only. Calling it in
  // the body at each render would forget the accepted codes, and one held in view would count over
  // and over.
  const [isNew] = useState(openRepeatWindow)
  const [last, setLast] = useState<Read>()

  // The cleanup runs on unmount or when the flag changes. The sounds are shared by the whole
  // module, so releasing them here drops them for every other user as well, until they are opened
  // again.
  useEffect(() => {
    if (!withSound) return
    prepareScanSound()
    return releaseScanSound
  }, [withSound])

  // `isNew` records the code as it accepts it, so it must be asked just once for a reading.
  // Trimming comes first: ' milk ' and 'milk' share one wait, and blank text is refused. A refused
  // reading leaves the last result on screen and does not reach the caller.
  function read(text: string) {
    const code = text.trim()
    if (isNew(code, now())) setLast({ code, outcome: onCode(code) })
  }

  const { code = '', outcome } = last ?? {}
  const name = typeof outcome === 'string' ? outcome : undefined
  const miss = typeof outcome === 'object' ? outcome : undefined
  // With `hit` set to 'X' and the name '123' this gives 'X: 123'; without `hit` the wording comes
  // from `words`. It is false for a miss, and the text below then falls to the miss's own words,
  // and last to the general ones. An empty `miss` falls through too.
  const found = name !== undefined && (hit ? `${hit}: ${name}` : words.found(name))
  return (
    <View style={styles.page}>
      <Muted>{sub ?? words.sub}</Muted>
      <CameraFrame onCode={read} />
      {last && (
        <Result
          code={code}
          isHit={name !== undefined}
          text={found || miss?.miss || (missing ?? words.missing)}
        />
      )}
      {miss?.canAdd === true && addNew && <Button onPress={() => addNew(code)}>{SCAN_ADD_PRODUCT}</Button>}
      <Button variant="secondary" onPress={onClose}>
        {doneLabel ?? words.done}
      </Button>
    </View>
  )
}

/**
 * A miss keeps the code in view under its text, so the user can compare it with the one on the
 * package.
 */
function Result({ code, isHit, text }: { code: string; isHit: boolean; text: string }) {
  const { c } = useTheme()
  return (
    <View role="status" style={[styles.result, { backgroundColor: isHit ? c.paidSoft : c.debtSoft }]}>
      <Text bold numberOfLines={1} tone={isHit ? c.paid : c.debt}>
        {text}
      </Text>
      <Num size={12} tone={c.muted}>
        {code}
      </Num>
    </View>
  )
}

/**
 * Keyed by the camera's access. The `granted` text appears only after a failure, since a working
 * camera fills the frame instead.
 */
const NO_PICTURE = {
  granted: 'لم تعمل الكاميرا. أغلق التطبيقات التي تستعملها وحاول مجددًا، أو امسح بالقارئ.',
  askable: 'اسمح باستخدام الكاميرا لمسح الباركود.',
  refused: 'لا يُسمح لسابرل باستخدام الكاميرا. اسمح بها من إعدادات الهاتف، أو امسح بالقارئ.',
  absent: 'لا كاميرا يمكن استعمالها على هذا الجهاز. امسح بالقارئ، أو اكتب الباركود.',
}

/**
 * Shows the picture only while access is granted and the camera has not failed. A failure unmounts
 * the camera, so the retry button, by clearing the flag, mounts a fresh one.
 */
function CameraFrame({ onCode }: { onCode: (text: string) => void }) {
  const { c } = useTheme()
  const [access, ask] = useCameraAccess()
  const [hasFailed, setFailed] = useState(false)
  if (access === 'granted' && !hasFailed) {
    return (
      <View style={styles.frame}>
        <CodeCamera onCode={onCode} onFailure={() => setFailed(true)} />
        <View style={[styles.aim, { backgroundColor: c.debt }]} />
      </View>
    )
  }
  // Each state offers its own way out: ask, open the settings, or try again. `absent` has no
  // button, and neither has `refused` where `openCameraSettings` is not defined.
  return (
    <View style={[styles.frame, styles.empty]}>
      <FlatIcon name="camera" size={40} color={WHITE} />
      <Text align="center" tone={WHITE}>
        {NO_PICTURE[access]}
      </Text>
      {access === 'askable' && <Button onPress={ask}>اسمح بالكاميرا</Button>}
      {access === 'refused' && openCameraSettings && (
        <Button variant="secondary" onPress={openCameraSettings}>
          افتح الإعدادات
        </Button>
      )}
      {access === 'granted' && (
        <Button variant="secondary" onPress={() => setFailed(false)}>
          حاول مجددًا
        </Button>
      )}
    </View>
  )
}

/** On the black of the frame, whatever the theme. */
const WHITE = '#ffffff'

/**
 * `frame` clips the picture to its rounded corners, and `empty` is laid over it so that the
 * messages take the same place. `aim` lets touches through.
 */
const styles = StyleSheet.create({
  page: { flex: 1, gap: 12, paddingHorizontal: 16 },
  frame: { flex: 1, maxHeight: 520, borderRadius: radius, overflow: 'hidden', backgroundColor: '#000000' },
  empty: { alignItems: 'center', justifyContent: 'center', gap: 14, padding: 24 },
  aim: { position: 'absolute', top: '50%', start: 24, end: 24, height: 2, pointerEvents: 'none' },
  result: { paddingHorizontal: 14, paddingVertical: 10, borderRadius: radius },
})
