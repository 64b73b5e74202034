/** The terms at the foot of documents, and what becomes of them on each paper. */
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { type Paper, textScaleOf } from '@/core/settings/documentDesign'
import type { BusinessSettings } from '@/core/settings/settings'
import type { PrintMark } from '@/features/print/document'
import { fitTerms, TERMS_PAPERS, type TermsFit, termsCounter, termsVerdict } from '@/features/print/kit/terms'
import { changeSettings } from '@/features/settings/changeSettings'
import { useDebouncedText } from '@/features/settings/useDebouncedText'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { Input } from '@/ui/forms/Input'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { Group } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { PaperPeek, peekPaperOf } from './PaperPeek'

/**
 * The text as it stands in the input, which can be ahead of `settings.terms` until the delayed
 * save has gone through.
 */
type Typed = { text: string; settings: BusinessSettings }

/**
 * Fits the typed text, not the saved one, to a single paper. The text scale is looked up for that
 * paper, so the same terms can fit on one and be cut on another.
 */
function fitOn(paper: Paper, { text, settings }: Typed): TermsFit {
  const { docTextScale, termsPoints: points } = settings
  return fitTerms(text, paper, { k: textScaleOf(docTextScale, paper), points })
}

/**
 * Holds the typed text for everything below it. The input changes `text` at once and the save
 * follows after a pause, while the counter, the verdicts and the preview all read `text` and so
 * keep up with the typing.
 */
export function Terms({ settings, marks }: { settings: BusinessSettings; marks: readonly PrintMark[] }) {
  const [text, setText] = useDebouncedText(settings.terms, (terms) => void changeSettings({ terms }))
  const typed = { text, settings }
  return (
    <View style={styles.column}>
      <Card>
        <Field label="الشروط" hint={<TermsCounter {...typed} />}>
          <Input
            multiline
            value={text}
            onChangeText={setText}
            placeholder="مثال: البضاعة المباعة تُستبدل خلال 3 أيام"
            style={styles.terms}
          />
        </Field>
      </Card>
      <TermsCheck {...typed} marks={marks} />
    </View>
  )
}

/** On the business's own paper. */
function TermsCounter(typed: Typed) {
  const { c } = useTheme()
  // Text of nothing but spaces or line breaks counts as no terms, here as in `TermsCheck`.
  if (!typed.text.trim()) return null
  const fit = fitOn(typed.settings.paper, typed)
  // Being cut is tested first, so a fit that is both cut and small takes the colour of the graver
  // case.
  return <Hint tone={fit.cut ? c.debt : fit.small ? c.warn : c.muted}>{termsCounter(fit)}</Hint>
}

/**
 * Judges the terms on each of `TERMS_PAPERS` and previews one of them; pressing a verdict switches
 * the preview to its paper. The preview gets the settings with the typed text put in, so it does
 * not wait for the save. Turning the points off stores `undefined` and not `false`, which is why
 * the toggle compares with `true`.
 */
function TermsCheck({ text, settings, marks }: Typed & { marks: readonly PrintMark[] }) {
  // Read from the settings on the first render only. After that the preview's paper is a local
  // choice, and picking another one does not change the paper that the business prints on.
  const [paper, setPaper] = useState(peekPaperOf(settings.paper))
  return (
    <>
      <Group>
        <Toggle
          label="كل سطر نقطة"
          hint="تُطبع «•» قبل كل سطر، كقائمة."
          value={settings.termsPoints === true}
          onChange={(isOn) => void changeSettings({ termsPoints: isOn || undefined })}
        />
      </Group>
      {text.trim() !== '' && (
        <>
          <View role="list" aria-label="ما يُطبع على كل ورق" style={styles.verdicts}>
            {TERMS_PAPERS.map((each) => (
              <Verdict
                key={each}
                fit={fitOn(each, { text, settings })}
                paper={each}
                isShown={each === paper}
                onPress={() => setPaper(peekPaperOf(each))}
              />
            ))}
          </View>
          <PaperPeek
            paper={paper}
            onPaper={setPaper}
            settings={{ ...settings, terms: text }}
            marks={marks}
            focus="terms"
          />
        </>
      )}
    </>
  )
}

type VerdictProps = { fit: TermsFit; paper: Paper; isShown: boolean; onPress: () => void }

/**
 * One line of the list: the sentence from `termsVerdict`, coloured by its tone, with a tick when
 * all is well and a warning triangle otherwise. Only a cut is written in bold.
 */
function Verdict({ fit, paper, isShown, onPress }: VerdictProps) {
  const { c } = useTheme()
  const { tone, text } = termsVerdict(fit, paper)
  // Keyed by the verdict's tone. An `ok` line has no ground of its own, so only the papers that
  // need attention stand out.
  const looks = {
    ok: { ink: c.ink, sign: c.paid, ground: undefined },
    small: { ink: c.warn, sign: c.warn, ground: c.warnSoft },
    cut: { ink: c.debt, sign: c.debt, ground: c.debtSoft },
  }
  const { ink, sign, ground } = looks[tone]
  return (
    <View role="listitem">
      <Pressable
        role="button"
        aria-label={text}
        onPress={onPress}
        style={({ pressed }) => [
          styles.verdict,
          { backgroundColor: ground, borderColor: isShown ? c.accentFg : 'transparent' },
          pressed && styles.pressed,
        ]}
      >
        {tone === 'ok' ? (
          <LineIcon name="check" size={18} color={sign} />
        ) : (
          <FlatIcon name="danger-triangle" size={18} color={sign} />
        )}
        <Text grow size={13.5} bold={tone === 'cut'} tone={ink}>
          {text}
        </Text>
      </Pressable>
    </View>
  )
}

/**
 * A verdict has its border at all times, transparent unless its paper is shown, so choosing
 * another line does not shift the text. `textAlignVertical` starts the terms at the top of the
 * tall input on Android.
 */
const styles = StyleSheet.create({
  column: { gap: 12 },
  terms: { minHeight: 96, textAlignVertical: 'top' },
  verdicts: { gap: 4 },
  verdict: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: TOUCH_TARGET,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: 10,
  },
  pressed: { opacity: 0.6 },
})
