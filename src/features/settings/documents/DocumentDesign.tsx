/*
 * Shows a preview of a document above the controls that change its look, and prints that preview
 * on request. The controls keep no draft: each one saves its own setting through `changeSettings`,
 * and the stored settings then flow back through `useSettings` to the preview and the controls
 * alike. Only the paper of the preview and the error of the logo card are local state. The content
 * waits inside `SettingsPage` until the settings are loaded.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { TEXT_SCALES, textScaleOf } from '@/core/settings/documentDesign'
import { PAPER_LABEL, PAPERS } from '@/core/settings/papers'
import { ACCENT } from '@/features/print/kit/palette'
import { PadBanner } from '@/features/print/PadBanner'
import { usePrinting } from '@/features/print/usePrinting'
import { useDocumentMarks } from '@/features/print/withMarks'
import { changeSettings } from '@/features/settings/changeSettings'
import { PadsRow } from '@/features/settings/pads/PadsRow'
import { SettingsPage } from '@/features/settings/SettingsPage'
import { useSettings } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { Picker } from '@/ui/pickers/Picker'
import { Section } from '@/ui/settings/Group'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { AccentPalette } from './AccentPalette'
import { ColourField } from './ColourField'
import { LayoutChoices } from './LayoutChoices'
import { LogoCard } from './LogoCard'
import { PaperPeek, peekPaperOf, usePeekInvoice } from './PaperPeek'
import { Terms } from './Terms'

/**
 * `as const` keeps the values as 1 and 2 for the type checker, not just any number.
 */
const COPIES = [
  { value: 1, label: 'نسخة واحدة' },
  { value: 2, label: 'نسختان' },
] as const

const PAPER_OPTIONS = PAPERS.map((paper) => ({ value: paper, label: PAPER_LABEL[paper] }))

/** How the business's printed documents look. */
export function DocumentDesign() {
  // `Design` is a component of its own so that its hooks first run once `SettingsPage` shows its
  // children. Its state starts from the stored paper, and would otherwise start from the defaults.
  return (
    <SettingsPage title="تصميم المستندات" subtitle="شكل كل ما تطبعه وترسله">
      <Design />
    </SettingsPage>
  )
}

function Design() {
  const settings = useSettings()
  const marks = useDocumentMarks()
  // Looking at another paper here saves nothing. The stored one only gives the starting value, so
  // a later choice in `Paper` doesn't move the preview to it.
  const [paper, setPaper] = useState(peekPaperOf(settings.paper))
  const [error, setError] = useState('')
  // With the stamp switched off, the preview, the terms and the printed page all get the same
  // empty list.
  const shownMarks = settings.showStamp ? marks : []
  const accent = settings.docAccent ?? ACCENT
  // Shared by the palette and the free colour field. The promise can be dropped, because
  // `changeSettings` catches a failed save and tells of it itself.
  const setAccent = (docAccent: string) => void changeSettings({ docAccent })
  return (
    <>
      <PaperPeek paper={paper} onPaper={setPaper} settings={settings} marks={shownMarks} height={300} />

      <Section>الشعار</Section>
      <LogoCard onError={setError} />
      <RefusalNote text={error} />

      <Section>الشكل</Section>
      <Card>
        <LayoutChoices
          value={settings.template}
          accent={accent}
          onChange={(template) => void changeSettings({ template })}
        />
      </Card>

      <Section>اللون</Section>
      <Card style={styles.card}>
        <AccentPalette value={accent} onPick={setAccent} />
        <ColourField value={accent} onChange={setAccent} />
      </Card>

      <Section>الورق والنص</Section>
      <Paper />
      <PadsRow />

      <Section>أسفل المستند</Section>
      <Terms settings={settings} marks={shownMarks} />
      <PreviewPrint marks={shownMarks} />
    </>
  )
}

/**
 * Reads the settings itself, and each control sends a patch with just its own key. Where no number
 * of copies is stored, one is shown as chosen.
 */
function Paper() {
  const { paper, docTextScale, printCopies } = useSettings()
  return (
    <Card style={styles.card}>
      <Picker
        label="الورق العام"
        title="على أي ورق تُطبع مستنداتك؟"
        flow={false}
        options={PAPER_OPTIONS}
        value={paper}
        onChange={(chosen) => void changeSettings({ paper: chosen })}
      />
      <Field label="حجم النص">
        <Segmented
          options={TEXT_SCALES}
          value={textScaleOf(docTextScale, 'a4')}
          onChange={(scale) => void changeSettings({ docTextScale: scale })}
        />
      </Field>
      <Field label="نسخ الفاتورة">
        <Segmented
          options={COPIES}
          value={printCopies?.invoice ?? 1}
          onChange={(invoice) => void changeSettings({ printCopies: { invoice } })}
        />
      </Field>
      <Field label="نسخ الإيصال">
        <Segmented
          options={COPIES}
          value={printCopies?.receipt ?? 1}
          onChange={(receipt) => void changeSettings({ printCopies: { receipt } })}
        />
      </Field>
    </Card>
  )
}

function PreviewPrint({ marks }: { marks: ReturnType<typeof useDocumentMarks> }) {
  const { c } = useTheme()
  const settings = useSettings()
  const invoice = usePeekInvoice()
  // Gives nothing to print as long as there is no invoice. It prints one copy, whatever number is
  // stored for invoices, and on the stored paper, not on the one picked for the preview above.
  const { busy, state, print } = usePrinting(
    (target) => invoice && { doc: { ...invoice, marks }, settings, paper: settings.paper, copies: 1, target },
  )
  // `state` is not always an object, so that is checked before its `kind` is read.
  const hasFailed = typeof state === 'object' && state.kind === 'failed'
  return (
    <View style={styles.print}>
      <PadBanner paper={settings.paper} />
      <RefusalNote text={hasFailed ? 'تعذّرت المعاينة. حاول مجددًا.' : ''} />
      <Button
        variant="secondary"
        busy={Boolean(busy)}
        icon={<LineIcon name="printer" color={c.ink} />}
        onPress={print}
      >
        اطبع هذه المعاينة
      </Button>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 16 },
  print: { gap: 8, marginTop: 16 },
})
