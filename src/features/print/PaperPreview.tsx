/*
 * Shows a document scaled to the width it is given, under a spinner until the frame reports that
 * it is ready. The drawing engine is loaded on demand and makes a shell for the font; the
 * document, settings, paper, focus and width then give a sheet. Shell, sheet and pictures reach
 * the frame separately, so one can change while the others keep their identity.
 */
import { useEffect, useRef, useState } from 'react'
import { ActivityIndicator, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'

import type { Paper } from '@/core/settings/documentDesign'
import { isRollPaper } from '@/core/settings/papers'
import type { BusinessSettings } from '@/core/settings/settings'
import { PaperFrame, type PaperSheet } from '@/platform/device/paperFrame'
import { light } from '@/ui/theme/tokens'
import type { PrintDoc } from './documents'

type PaperPreviewProps = {
  /** Nothing while it is loading. */
  doc: PrintDoc | undefined
  settings: BusinessSettings
  paper: Paper
  /** A selector of the part that is being changed. */
  focus?: string
  style?: StyleProp<ViewStyle>
}

/** The sheets are loaded with the first document that is shown. */
const loadPreview = () => import('./page/preview')

type Engine = Awaited<ReturnType<typeof loadPreview>>

const MARGIN = 16
const PACE_MS = 90

/** A document on white paper, as it would be printed. It follows every change. */
export function PaperPreview({ doc, settings, paper, focus, style }: PaperPreviewProps) {
  const [width, setWidth] = useState(0)
  // Keeps the shell itself and not a flag: after a font change a different shell no longer
  // matches, and the cover returns until that one is ready.
  const [readyShell, setReadyShell] = useState<string>()
  const { engine, shell } = useEngine(settings.theme.font)
  const sheet = useSheet(engine, { doc, settings, paper, focus, width })
  const marks = usePictures(doc)
  return (
    <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)} style={[styles.paper, style]}>
      {shell && sheet && (
        <PaperFrame
          shell={shell}
          sheet={sheet}
          marks={marks}
          label="معاينة المستند على الورق"
          onReady={() => setReadyShell(shell)}
        />
      )}
      {!(shell && sheet && readyShell === shell) && (
        <View style={styles.cover}>
          <ActivityIndicator aria-label="يجري تجهيز المعاينة" color={light.accent} />
        </View>
      )}
    </View>
  )
}

function useEngine(font: BusinessSettings['theme']['font']): { engine?: Engine; shell?: string } {
  const [loaded, setLoaded] = useState<{ engine: Engine; shell: string }>()
  useEffect(() => {
    // Cleared by the cleanup, so that a slow answer for an earlier font can't replace the shell of
    // a later one. Until the new shell arrives, the former one stays in use.
    let isWanted = true
    loadPreview()
      .then(async (engine) => {
        const shell = await engine.previewShell(font)
        if (isWanted) setLoaded({ engine, shell })
      })
      .catch((error: unknown) => console.warn('paper-peek', error))
    return () => {
      isWanted = false
    }
  }, [font])
  return loaded ?? {}
}

type Drawn = Pick<PaperPreviewProps, 'doc' | 'settings' | 'paper' | 'focus'> & { width: number }

/** Drawn anew a few times a second at most; the last change is always among them. */
function useSheet(engine: Engine | undefined, drawn: Drawn): PaperSheet | undefined {
  const { doc, settings, paper, focus, width } = drawn
  const [sheet, setSheet] = useState<PaperSheet>()
  const lastAt = useRef(0)
  useEffect(() => {
    // The width is 0 before the first layout, and at 16 or less the zoom would be zero or
    // negative.
    if (!engine || !doc || width <= MARGIN) return
    // Waits for what is left of the pace: 30 ms after a drawing the delay is 60 ms, after a long
    // pause 0. A change cancels the waiting timer, but lastAt moves only when a drawing runs, so
    // constant changes can't put it off for ever.
    const timer = setTimeout(
      () => {
        lastAt.current = Date.now()
        const { html, widthPx } = engine.previewSheet(doc, settings, paper)
        // At a width of 416 a sheet 800 wide gets 400 / 800 = 0.5. One 200 wide would get 2, which
        // is cut to 1.3 on a roll and to 1 elsewhere.
        const zoom = Math.min((width - MARGIN) / widthPx, isRollPaper(paper) ? 1.3 : 1)
        setSheet((shown) =>
          shown?.html === html && shown.zoom === zoom && shown.focus === focus
            ? shown
            : { html, zoom, focus },
        )
      },
      Math.max(0, lastAt.current + PACE_MS - Date.now()),
    )
    return () => clearTimeout(timer)
  }, [engine, doc, settings, paper, focus, width])
  return sheet
}

/** The list keeps its identity while its pictures are the same: they are too large to be sent with every change. */
function usePictures(doc: PrintDoc | undefined): readonly string[] {
  const marks = (doc && 'marks' in doc && doc.marks) || []
  const sources = marks.map(({ src }) => src)
  const [pictures, setPictures] = useState<readonly string[]>(sources)
  const isSame = sources.length === pictures.length && sources.every((src, at) => src === pictures[at])
  // Setting state during the render makes React start it again with the new list before any child
  // is drawn. The comparison is true that time, which ends the repetition.
  if (!isSame) setPictures(sources)
  return pictures
}

const styles = StyleSheet.create({
  paper: { overflow: 'hidden', backgroundColor: light.card },
  cover: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    start: 0,
    end: 0,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: light.card,
  },
})
