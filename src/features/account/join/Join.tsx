/*
 * Draws the page for joining a business by code. All state and every action come from the one
 * `useJoin` object; the forms below keep nothing themselves and only pass typing and taps back to
 * it. Its fields decide what is shown: the progress view while a code is being redeemed, otherwise
 * the name form when a name is asked for, otherwise the code form.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

import { CodeField, PillField } from '@/features/account/signIn/fields'
import { FluidBackdrop } from '@/features/onboarding/welcome/FluidBackdrop'
import { useStaffOnly } from '@/store/webService/useStaffOnly'
import { PillButton } from '@/ui/controls/PillButton'
import { QuietLink } from '@/ui/forms/QuietLink'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { Icon3D } from '@/ui/icons/Icon3D'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { Loading } from '@/ui/page/Loading'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { prettyCode } from './inviteCode'
import { type Joining, useJoin } from './useJoin'

/** Joining a business by its invite code. `given` is a bare code or a whole invite link. */
export function Join({ given }: { given?: string }) {
  const join = useJoin(given)
  // The link to one's own book is offered only where this is true, and only to someone signed in
  // with no redemption running. Otherwise it could lead away in the middle of joining.
  const hasOwnBook = !useStaffOnly()
  // Both forms are defined at module level, so this picks a stable component. Creating one here
  // would remount it on each render, and the field would lose focus while typing.
  const Form = join.asksName ? NameForm : CodeForm
  return (
    <Screen>
      <FluidBackdrop />
      <PageHeader back title="الانضمام إلى نشاط" />
      <ColumnScroll underHeader>
        <View style={styles.form}>
          <Icon3D name="key" size={96} style={styles.key} />
          {join.underWay ? <UnderWay code={join.underWay} /> : <Form join={join} />}
          {hasOwnBook && join.isSignedIn && !join.underWay && (
            <QuietLink lead="لا، افتح" label="دفتري الخاص" disabled={join.isBusy} onPress={join.goHome} />
          )}
        </View>
      </ColumnScroll>
    </Screen>
  )
}

/**
 * Takes the code as a prop instead of `join`, because there is nothing to press or type while it
 * is redeemed.
 */
function UnderWay({ code }: { code: string }) {
  return (
    <>
      <Heading title="جارٍ الانضمام…">
        برمز <Num bold>{prettyCode(code)}</Num>
      </Heading>
      <Loading />
    </>
  )
}

/**
 * The keyboard's done key and the button share `submitName`. The button is disabled for a blank
 * name, but the key is not, so `submitName` can be called with only spaces in the field.
 */
function NameForm({ join }: { join: Joining }) {
  return (
    <>
      <Heading title="اسمك أولًا">هكذا يظهر اسمك لصاحب النشاط في قائمة فريقه.</Heading>
      <PillField
        autoFocus
        label="الاسم"
        autoComplete="name"
        returnKeyType="done"
        value={join.name}
        onChangeText={join.setName}
        onSubmitEditing={join.submitName}
      />
      <RefusalNote text={join.error} />
      <PillButton
        label="انضم"
        busy={join.isBusy}
        disabled={join.name.trim() === ''}
        onPress={join.submitName}
      />
    </>
  )
}

/**
 * The field takes focus only when it starts out empty; with a code already filled in, the keyboard
 * stays down and the button in view. Someone not signed in uses the same `submitCode`, and just
 * the label tells him that signing in comes next. As with the name, the keyboard's key does not
 * wait for `isComplete`.
 */
function CodeForm({ join }: { join: Joining }) {
  return (
    <>
      <Heading title="عندك رمز دعوة؟">
        اكتب الرمز الذي أعطاك إياه صاحب النشاط، ثماني خانات. تدخل إلى دفتره مباشرة، ولا يُنشأ لك دفتر خاص.
      </Heading>
      <CodeField
        autoFocus={join.codeText === ''}
        label="رمز الدعوة"
        placeholder="K7P4-M2XY"
        autoCapitalize="characters"
        autoComplete="off"
        value={join.codeText}
        onChangeText={join.typeCode}
        onSubmitEditing={join.submitCode}
      />
      <RefusalNote text={join.error} />
      <PillButton
        label={join.isSignedIn ? 'انضم' : 'متابعة لتسجيل الدخول'}
        busy={join.isBusy}
        disabled={!join.isComplete}
        onPress={join.submitCode}
      />
    </>
  )
}

/**
 * The role and level make the title a heading for screen readers, which its size alone would not.
 * `children` is a node rather than a string so that the progress view can set the code in bold
 * within the sentence.
 */
function Heading({ title, children }: { title: string; children: ReactNode }) {
  const { c } = useTheme()
  return (
    <View style={styles.heading}>
      <Text role="heading" aria-level={2} bold size={24} align="center">
        {title}
      </Text>
      <Text size={14.5} align="center" tone={c.inkSoft}>
        {children}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  form: { gap: 12, paddingTop: 16 },
  key: { alignSelf: 'center' },
  heading: { gap: 2, paddingBottom: 12, paddingHorizontal: 12 },
})
