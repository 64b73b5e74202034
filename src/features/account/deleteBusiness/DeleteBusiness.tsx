/*
 * Walks an owner through deleting the open business. The page first settles whether he may, then
 * asks the service what would be lost, and only with that answer shows the list and the field for
 * typing the name. The typed text goes on to `endBusiness`, which has the service delete the
 * business before anything on the device is tidied up. Leaving for home and the closing alert come
 * after that.
 */
import { router } from 'expo-router'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { isolate } from '@/core/values/arabicText'
import { messageOf } from '@/core/values/refusal'
import { CopyFirst } from '@/features/account/profile/CopyFirst'
import { TypedConfirmation } from '@/features/account/profile/TypedConfirmation'
import { WhatGoes } from '@/features/account/profile/WhatGoes'
import { showAlert } from '@/platform/device/alerts'
import { useInPersonalSpace } from '@/store/views/personal'
import { useShops } from '@/store/views/shops'
import {
  type BusinessSurvey,
  businessError,
  businessSurvey,
  confirmsBusiness,
} from '@/store/webService/businesses'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { Muted } from '@/ui/text/Muted'
import { endBusiness } from './endBusiness'
import { whatGoes } from './whatGoes'

/**
 * Shared by the survey and the deletion, so a failure of either is worded the same way.
 */
const describe = (failure: unknown) => refusalText(failure, businessError(messageOf(failure)))

/** Says plainly what goes with the open business, and deletes it once its owner has typed its name. */
export function DeleteBusiness() {
  const { isOwnShop, roleKnown } = useShops()
  const title = useInPersonalSpace() ? 'حذف المساحة' : 'حذف النشاط'
  // This has to come before the owner check. Until the role is known, `isOwnShop` settles nothing,
  // and an owner could be shown the locked page.
  if (!roleKnown) return <StatePage title={title} />
  if (!isOwnShop) {
    return <StatePage title={title} empty={{ icon: 'lock', title: businessError('owner_only') }} />
  }
  return (
    <Screen>
      <PageHeader back title={title} />
      <ColumnScroll underHeader>
        <View style={styles.cards}>
          <CopyFirst />
          <Surveyed />
          <Muted size={12} align="center">
            يبقى حسابك وعضويتك في الأنشطة الأخرى.
          </Muted>
        </View>
      </ColumnScroll>
    </Screen>
  )
}

/** Only the service knows all that it keeps of a business. */
function Surveyed() {
  // Undefined until the service has answered. The fields are partial even then, which is why the
  // name below has a fallback.
  const [survey, setSurvey] = useState<Partial<BusinessSurvey>>()
  const { error, submit } = useSubmit(describe)
  // Runs on mount and again from the retry button. The state is set only after the answer arrives,
  // so a failed request leaves `survey` undefined and the page falls through to the error card.
  const ask = () => submit(async () => setSurvey(await businessSurvey()))
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is asked once, and again only at the owner's wish
  useEffect(() => void ask(), [])

  if (survey) {
    return (
      <>
        <WhatGoes lines={whatGoes(survey)} />
        <Confirmation name={survey.name ?? ''} />
      </>
    )
  }
  // With neither an answer nor an error, the request is still on its way. The confirmation is
  // never drawn in this state, so nobody can delete before seeing what goes.
  if (!error) return <LoadingCard />
  return (
    <Card style={styles.card}>
      <RefusalNote text={error} />
      <Button variant="secondary" onPress={ask}>
        حاول مجددًا
      </Button>
    </Card>
  )
}

function Confirmation({ name }: { name: string }) {
  // If `endBusiness` throws, the two steps after it are skipped: the owner stays on this page, and
  // no alert claims a deletion that did not happen.
  const end = async (typed: string) => {
    await endBusiness(typed)
    // Goes back to home rather than pushing it, so the page of a deleted business is not left
    // behind it in the stack.
    router.dismissTo('/home')
    showAlert({ title: `حُذف «${isolate(name)}»`, message: 'حُذف الدفتر وكل ما معه نهائيًا.' })
  }
  // A survey without a name leaves nothing to type, so the first check in `confirms` keeps the
  // deletion locked. The isolated name is only for display; the typed text is compared with the
  // plain one.
  return (
    <TypedConfirmation
      asked={isolate(name)}
      placeholder={name}
      confirms={(typed) => name !== '' && confirmsBusiness(typed, name)}
      action="احذفه نهائيًا"
      describe={describe}
      onConfirm={end}
    />
  )
}

const styles = StyleSheet.create({
  cards: { gap: 14 },
  card: { gap: 10 },
})
