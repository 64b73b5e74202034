/*
 * Leads through the four steps of the first setup and keeps the answers in one local state until
 * the last button saves them as a single patch. Each step gets the whole of the answers and a
 * function that merges a change into them. The answers at the start are kept beside them, to tell
 * whether he has begun and which values he changed himself. A missing phone number is asked for in
 * place of the steps. Once a save succeeds, the home is prepared and the parent is told that
 * nothing is unsaved, which lets it lead on.
 */
import { useCallback, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { type SettingsPatch, saveSettings } from '@/books/frame/settings'
import { editedOnto } from '@/core/records/unchanged'
import { useAccountPhone } from '@/features/account/phone/accountPhone'
import { PhoneStep } from '@/features/account/phone/PhoneStep'
import { StepHeading } from '@/features/onboarding/StepHeading'
import { armHomeTour } from '@/features/onboarding/tours/tourState'
import { markWalkthroughOfferDue } from '@/features/onboarding/walkthroughs/films'
import { holdPage } from '@/platform/device/leaving'
import { useSettings, useWords } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { Appear } from '@/ui/motion/Appear'
import { alertRefusal } from '@/ui/notices/refusals'
import { useBackKey } from '@/ui/page/useBackKey'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { answersFrom, type OnboardingAnswers, onboardingPatch } from './answers'
import { MoneyFields, PaperFields, SalesFields, StoreFields } from './fields'

/** The first has no title of its own: each trade has its word for the place. */
const STEPS = [
  { key: 'store', title: undefined, line: 'يُطبع أعلى كل فاتورة تُصدرها.', Fields: StoreFields },
  { key: 'sales', title: 'كيف تبيع؟', line: 'نضبط التنبيهات على طريقتك في البيع.', Fields: SalesFields },
  { key: 'paper', title: 'على أي ورق تطبع؟', line: 'يمكنك تغييره لكل جهاز لاحقًا.', Fields: PaperFields },
  {
    key: 'money',
    title: 'العملة والترقيم',
    line: 'كيف تُكتب المبالغ وأرقام الفواتير، وطرق الدفع التي تقبلها.',
    Fields: MoneyFields,
  },
] as const

/** From here on the home takes him round, and offers him the film of his trade. */
function welcomeHome() {
  // Runs after setup was finished and also after it was put off, but not when the save was
  // refused.
  armHomeTour()
  markWalkthroughOfferDue()
}

const PHONE_LINE = 'نرسل إليه رمزًا على واتساب لنتأكد أنه رقمك. عليه تصلك تذكيرات حسابك وردود الدعم.'

/** `onAnswering` hears whether there are answers that are not saved. */
export function SetupSteps({ onAnswering }: { onAnswering: (isAnswering: boolean) => void }) {
  const settings = useSettings()
  const { placeDetails } = useWords()
  const needsPhone = useAccountPhone().need
  const { bottom } = useSafeAreaInsets()
  // Worked out once. Later changes of the settings must not move it, since it is the base that
  // `finish` compares the answers with.
  const [start] = useState(() => answersFrom(settings))
  const [answers, setAnswers] = useState(start)
  const [at, setAt] = useState(0)
  const { isBusy, run } = useOneAtATime()
  // The default fills in the title that the first step leaves undefined.
  const { key, title = placeDetails, line, Fields } = STEPS[at] ?? STEPS[0]
  const isLast = at === STEPS.length - 1

  // Merges into the latest state, so two changes before the next render do not undo each other.
  const answer = (change: Partial<OnboardingAnswers>) => setAnswers((before) => ({ ...before, ...change }))
  const save = async (patch: SettingsPatch) => {
    try {
      await saveSettings(patch)
    } catch (error) {
      // A refused save leaves him on the same step with his answers, free to try again.
      return alertRefusal(error)
    }
    welcomeHome()
    // The effect below would not report this, as `isBegun` stays true after a save. Without this
    // call the parent would go on showing the steps.
    onAnswering(false)
  }
  // Kept stable because the effect below depends on it. A new function on each render would
  // release the page and hold it again each time.
  const back = useCallback(() => setAt((before) => Math.max(0, before - 1)), [])
  useBackKey(at > 0 && !needsPhone ? back : undefined)
  // There is mostly no page behind this one, so a browser's "back" leaves the app, and would take the answers along.
  const isBegun = at > 0 || answers !== start
  // What `holdPage` returns is the cleanup, so the hold ends when he is back at an untouched first
  // step or the page goes away.
  useEffect(() => (isBegun ? holdPage(back) : undefined), [isBegun, back])
  // Any answer makes a new object, so a name that is typed and then restored still counts as
  // begun.
  useEffect(() => onAnswering(isBegun), [isBegun, onAnswering])
  // Sends the flag alone. What was typed until now is dropped.
  const later = () => save({ onboarded: true })
  const finish = () => {
    // He may have sold on another device since the first step.
    const latest = editedOnto(answersFrom(settings), answers, start)
    return run(() => save(onboardingPatch(latest, settings)))
  }

  // Asked here and not around the steps: the need may become known late, and must not cost what he has typed.
  if (needsPhone) return <PhoneStep title="رقم هاتفك" body={PHONE_LINE} />
  // The key mounts the page anew for each step, so it starts at the top and its fields take their
  // first values from the answers. A blank name blocks going on, but not putting off.
  return (
    <FormScroll key={key} contentContainerStyle={[styles.page, { paddingBottom: bottom + 16 }]}>
      <Progress at={at} />
      <Appear style={styles.step}>
        <StepHeading title={title} line={line} />
        <Fields answers={answers} answer={answer} />
      </Appear>
      <View style={styles.buttons}>
        <Button
          busy={isBusy}
          disabled={!answers.merchantName.trim()}
          onPress={isLast ? finish : () => setAt(at + 1)}
        >
          {isLast ? 'تم' : 'التالي'}
        </Button>
        {at > 0 && (
          <Button variant="secondary" onPress={back}>
            رجوع
          </Button>
        )}
        <Button variant="ghost" onPress={later}>
          لاحقًا
        </Button>
      </View>
    </FormScroll>
  )
}

/**
 * On the second step `at` is 1: two of the four bars are coloured, and a screen reader hears 2 of
 * 4.
 */
function Progress({ at }: { at: number }) {
  const { c } = useTheme()
  return (
    <View
      role="progressbar"
      aria-label={`الخطوة ${at + 1} من ${STEPS.length}`}
      aria-valuemin={0}
      aria-valuemax={STEPS.length}
      aria-valuenow={at + 1}
      style={styles.progress}
    >
      {STEPS.map(({ key }, index) => (
        <View key={key} style={[styles.bar, { backgroundColor: index <= at ? c.accent : c.paperAlt }]} />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  page: { gap: 22, paddingHorizontal: 20, paddingTop: 24 },
  step: { gap: 16 },
  buttons: { gap: 8 },
  progress: { flexDirection: 'row', gap: 6 },
  bar: { flex: 1, height: 4, borderRadius: 2 },
})
