/*
 * Creates another business from a single name and makes it the open one. The name is checked on
 * the device, then the service creates the business, and its answer is what gets opened before the
 * app returns to the home page. A name refused on the device and a failure of the service both end
 * in the same `error`, which the note above the button shows.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { BUSINESS_NAME_MAX, businessNameProblem } from '@/core/team/businessName'
import { messageOf } from '@/core/values/refusal'
import { openNewBusiness } from '@/store/session/ownBusinesses'
import { createBusiness, newBusinessError } from '@/store/webService/businesses'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { Icon3D } from '@/ui/icons/Icon3D'
import { refusalText } from '@/ui/notices/refusals'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'

/** Starts a further business on the same account, and opens it. */
export function StartBusiness() {
  const [name, setName] = useState('')
  // Turns what the creation throws into a sentence for the note. The sentence chosen by the
  // failure's own message is handed to `refusalText` along with the failure.
  const { isBusy, error, setError, submit } = useSubmit((failure) =>
    refusalText(failure, newBusinessError(messageOf(failure))),
  )

  // Both the button and the keyboard's done key come here. The key is not held back by the
  // button's `disabled`, so the name has to be checked here and not only there.
  const create = () => {
    const problem = businessNameProblem(name)
    if (problem) return setError(problem)
    return submit(async () => {
      // The order matters: the opening needs the identifier and name that the service answers
      // with. If the creation throws, the two lines below do not run, and the form stays with the
      // name still in it.
      const created = await createBusiness(name)
      openNewBusiness(created.shop, created.name)
      // Goes back to a home page already in the stack, or replaces this screen with one, so that
      // the finished form is not left behind it.
      router.dismissTo('/home')
    })
  }

  return (
    <Screen>
      <PageHeader back title="نشاط جديد" />
      <ColumnScroll underHeader>
        <View style={styles.form}>
          <View style={styles.intro}>
            <Icon3D name="notebook" size={104} />
            <Text role="heading" aria-level={2} bold size={20} align="center">
              دفتر منفصل على حسابك نفسه
            </Text>
            <Muted size={14} align="center">
              بفواتيره وزبائنه وأصنافه وفريقه، لا يختلط بأنشطتك الأخرى. تنتقل بينها من بطاقة النشاط أعلى
              الشاشة.
            </Muted>
          </View>
          <Field label="اسم النشاط">
            <Input
              autoFocus
              placeholder="مثل: مقهى الواحة"
              maxLength={BUSINESS_NAME_MAX}
              returnKeyType="done"
              value={name}
              onChangeText={setName}
              onSubmitEditing={create}
            />
          </Field>
          <RefusalNote text={error} />
          <Button busy={isBusy} disabled={name.trim() === ''} onPress={create}>
            أنشئ النشاط
          </Button>
        </View>
      </ColumnScroll>
    </Screen>
  )
}

const styles = StyleSheet.create({
  form: { gap: 14 },
  intro: { alignItems: 'center', gap: 6, paddingVertical: 12 },
})
