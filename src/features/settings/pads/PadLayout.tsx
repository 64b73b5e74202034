/*
 * Edits how documents are placed on one pre-printed paper. It holds no settings of its own: values
 * come from `pad.settings`, and each edit hands `pad.change` just the field it touches, which
 * returns here as new settings. The frame and the four side fields are two ways to the same
 * `safe`, so they follow each other. The offset is kept apart from `safe`, to make up for print
 * that lands shifted, and the test page prints with whatever the pad shows at that moment.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

import type { SheetPaper } from '@/core/settings/documentDesign'
import { PAPER_LABEL } from '@/core/settings/papers'
import { clamp } from '@/core/values/numbers'
import { PAPER_MM } from '@/features/print/page/paper'
import { printStatus } from '@/features/print/printStatus'
import { usePrinting } from '@/features/print/usePrinting'
import { useSettings } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { Group, Section } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { DocSketch } from './DocSketch'
import { FrameEditor } from './FrameEditor'
import { MmField } from './MmField'
import type { Pad } from './usePad'

/**
 * `opposite` and `length` serve the upper limit of a side: the sheet's length, less the opposite
 * margin, less `LEAST_ROOM`. On a sheet 210 wide with a right margin of 60, the left one may reach
 * 210 - 60 - 40 = 110. Where the opposite margin leaves less than nothing, the clamp makes the
 * limit 0 instead of a negative number.
 */
const SIDES = [
  { side: 'top', opposite: 'bottom', length: 'h', label: 'من الأعلى' },
  { side: 'bottom', opposite: 'top', length: 'h', label: 'من الأسفل' },
  { side: 'right', opposite: 'left', length: 'w', label: 'من اليمين' },
  { side: 'left', opposite: 'right', length: 'w', label: 'من اليسار' },
] as const

/**
 * Caps a side even where the sheet has room for more: 297 - 20 - 40 would allow 237, but the field
 * stops at 150.
 */
const WIDEST_MARGIN = 150
/** With less room between two sides, documents would run over the letterhead. */
const LEAST_ROOM = 40

/**
 * The offset's limit in millimetres, used both ways: from -30 to 30, where above zero means to the
 * right or down.
 */
const FURTHEST = 30

/** Each button stands and points where it moves the print. */
const ACROSS = [
  { label: 'إلى اليمين نصف مليمتر', glyph: 'back' },
  { label: 'إلى اليسار نصف مليمتر', glyph: 'forward' },
] as const
/**
 * The order matters here and in `ACROSS`: `MmField` adds half a millimetre with the first button
 * and takes it off with the second. Down comes first because `offset.y` grows downwards, as
 * `offset.x` grows to the right.
 */
const DOWN = [
  { label: 'إلى الأسفل نصف مليمتر', glyph: 'down' },
  { label: 'إلى الأعلى نصف مليمتر', glyph: 'up' },
] as const

type PadLayoutProps = {
  paper: SheetPaper
  pad: Pad
  /** What came of the last thing that was done to it. */
  note: ReactNode
}

/** Where documents are printed on a pre-printed sheet, and what of them. */
export function PadLayout({ paper, pad, note }: PadLayoutProps) {
  const { c } = useTheme()
  const { settings, image, phase, guess, change } = pad
  // The defaults fill in what a pad has not stored, so table rules and marks count as on until
  // they are switched off. `safe` needs none, since `usePad` starts from a pad that has it.
  const { enabled = false, safe, offset = { x: 0, y: 0 }, tableRules = true, keepMarks = true } = settings
  // Millimetres, the same unit as `safe`, so the frame and the limits of the fields can reckon
  // with it directly.
  const size = PAPER_MM[paper]
  return (
    <>
      <FrameEditor
        look="area"
        size={size}
        aspect={size.w / size.h}
        value={safe}
        onChange={(area) => change({ safe: area })}
        min={LEAST_ROOM}
        step={0.5}
        image={image}
        label={String}
      >
        <DocSketch />
      </FrameEditor>
      {note}
      <Button
        variant="ghost"
        busy={phase === 'guessing'}
        disabled={phase !== undefined || !image}
        icon={<FlatIcon name="magic-stick-3" size={18} color={c.inkSoft} />}
        onPress={guess}
      >
        جِد الفراغ من جديد
      </Button>
      <Group>
        <Toggle
          label="اطبع على هذا الورق"
          hint={`كل ما يُطبع على ${PAPER_LABEL[paper]} يقع في الفراغ، بدون ترويسة ولا شعار.`}
          value={enabled}
          onChange={(isOn) => change({ enabled: isOn })}
        />
        <Toggle
          divided
          label="خطوط الجدول"
          hint="أطفئها إن كانت الخطوط مطبوعة على ورقك."
          value={tableRules}
          onChange={(isOn) => change({ tableRules: isOn })}
        />
        <Toggle
          divided
          label="الختم والتوقيع"
          hint="أطفئه إن كنت تختم الورق بيدك."
          value={keepMarks}
          onChange={(isOn) => change({ keepMarks: isOn })}
        />
      </Group>

      <Section>بُعد الطباعة عن حافة الورقة، بالمليمتر</Section>
      <Card style={styles.fields}>
        {SIDES.map(({ side, opposite, length, label }) => (
          <MmField
            key={side}
            label={label}
            value={safe[side]}
            most={clamp(size[length] - safe[opposite] - LEAST_ROOM, 0, WIDEST_MARGIN)}
            onChange={(mm) => change({ safe: { ...safe, [side]: mm } })}
          />
        ))}
      </Card>

      <Section>إن انزاحت الطباعة عن مكانها</Section>
      <Card style={styles.card}>
        <Muted>اطبع صفحة اختبار على ورقتك، ثم أزح الطباعة بعدد المليمترات التي انزاحتها.</Muted>
        <MmField
          label="إلى اليمين"
          steps={ACROSS}
          least={-FURTHEST}
          most={FURTHEST}
          value={offset.x}
          onChange={(x) => change({ offset: { ...offset, x } })}
        />
        <MmField
          label="إلى الأسفل"
          steps={DOWN}
          least={-FURTHEST}
          most={FURTHEST}
          value={offset.y}
          onChange={(y) => change({ offset: { ...offset, y } })}
        />
        <CalibrationPrint paper={paper} pad={pad} />
      </Card>
    </>
  )
}

/** Shows on the sheet itself whether everything lies where it should, also before the pad is in use. */
function CalibrationPrint({ paper, pad }: Pick<PadLayoutProps, 'paper' | 'pad'>) {
  const { c } = useTheme()
  const settings = useSettings()
  // The pad as shown is laid over the stored settings for this paper alone, so the test page also
  // reflects a change that is still being saved. The other papers' pads and the rest of the
  // settings pass through as they are.
  const { busy, state, print } = usePrinting((target) => ({
    doc: { kind: 'calibration', sample: true },
    settings: { ...settings, stationery: { ...settings.stationery, [paper]: pad.settings } },
    paper,
    copies: 1,
    target,
  }))
  // An outcome is worked out only when nothing is printing; the 1 matches the single copy asked
  // for above.
  const status = busy ? undefined : printStatus(state, 1)
  return (
    <View style={styles.print}>
      <Button
        variant="secondary"
        busy={Boolean(busy)}
        icon={<LineIcon name="printer" color={c.ink} />}
        onPress={print}
      >
        اطبع صفحة اختبار
      </Button>
      {status && <Muted role="status">{status}</Muted>}
    </View>
  )
}

const styles = StyleSheet.create({
  fields: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
  card: { gap: 14 },
  print: { gap: 6 },
})
