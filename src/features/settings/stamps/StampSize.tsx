/*
 * Lets the size be set with a slider while a sheet of paper shows the result. The slider's value
 * drives the preview and the line about height at once, but reaches the parent only after it has
 * rested. The paper picked for the preview stays in this card and is not saved.
 */
import { useEffect, useEffectEvent, useState } from 'react'

import { STAMP_SCALE_MAX, STAMP_SCALE_MIN, type StampRecord, stampScaleOf } from '@/core/settings/stamp'
import { roundTo } from '@/core/values/numbers'
import { MARK_MAX_MM, markBaseMm, markMm } from '@/features/print/kit/marks'
import { markWith, useDocumentMarks } from '@/features/print/withMarks'
import { PaperPeek, PEEK_PAPERS, type PeekPaper, peekPaperOf } from '@/features/settings/documents/PaperPeek'
import { useSettings } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Slider } from '@/ui/controls/Slider'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'

type StampSizeProps = {
  stamp: StampRecord
  /** Its picture, once that is here. */
  source: string | undefined
  onChange: (scale: number) => void
}

/**
 * Each new value starts the wait again: a drag through 1.05, 1.1 and 1.15 without a pause saves
 * 1.15 alone.
 */
const SAVED_AFTER_MS = 400

/** How large it is printed, seen on the business's own paper while the slider moves. */
export function StampSize({ stamp, source, onChange }: StampSizeProps) {
  const settings = useSettings()
  const { kind, placement } = stamp
  // The paper from the settings is only the starting choice; a later change there does not move
  // the preview.
  const [paper, setPaper] = useState(peekPaperOf(settings.paper))
  // Marks of the same kind are left out because this one is added in their place below. Otherwise
  // the default stamp and the edited one would both be drawn.
  const others = useDocumentMarks().filter((mark) => mark.kind !== kind)
  const stored = stampScaleOf(stamp.scale)
  // Undefined until the slider or the button is used, so until then the stored scale shows and
  // opening the card saves nothing.
  const [chosen, setChosen] = useState<number>()
  const scale = chosen ?? stored
  // As an effect event it reads the scale, the stored value and `onChange` of the latest render
  // without being a dependency. The parent passes a new `onChange` at each render, which as a
  // dependency would restart the timer.
  const save = useEffectEvent(() => {
    if (scale !== stored) onChange(scale)
  })
  useEffect(() => {
    if (chosen === undefined) return
    const timer = setTimeout(save, SAVED_AFTER_MS)
    return () => clearTimeout(timer)
  }, [chosen])

  return (
    <Card style={{ gap: 12 }}>
      <Slider
        label={kind === 'stamp' ? 'حجم الختم' : 'حجم التوقيع'}
        value={scale}
        min={STAMP_SCALE_MIN}
        max={STAMP_SCALE_MAX}
        step={0.05}
        format={(value) => `${Math.round(value * 100)}%`}
        onChange={(value) => setChosen(roundTo(value, 2))}
      />
      <Muted>{heightLine(paper, { placement, scale })}</Muted>
      <PaperPeek
        paper={paper}
        onPaper={setPaper}
        settings={settings}
        marks={[...others, ...markWith({ kind, placement, scale }, source)]}
        focus={kind}
      />
      {Math.abs(scale - 1) > 0.001 && (
        <Button variant="ghost" onPress={() => setChosen(1)}>
          الحجم الأصلي
        </Button>
      )}
    </Card>
  )
}

function heightLine(
  paper: PeekPaper,
  { placement, scale }: Pick<StampRecord, 'placement' | 'scale'>,
): string {
  // A paper without an entry in the list is shown by its own value.
  const name = PEEK_PAPERS.find(({ value }) => value === paper)?.label ?? paper
  // Height and limit are both rounded before they are compared, so the sentence agrees with the
  // number shown: 39.6 against a limit of 40 reads as 40 and counts as full. At a scale of 1 or
  // less the plain sentence is used even at the limit.
  const height = Math.round(markMm(markBaseMm(paper, placement), scale, paper))
  return scale > 1 && height >= Math.round(MARK_MAX_MM[paper])
    ? `على ${name}: ${height} مم، أكبر ما يتّسع له هذا الورق.`
    : `على ${name}: ارتفاعه ${height} مم.`
}
