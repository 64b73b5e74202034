import { isPersonal } from '@/core/trade/businessTypes'
import { SavesItselfNote, SettingsPage } from '@/features/settings/SettingsPage'
import { useSettingText } from '@/features/settings/useSettingText'
import { useSetting, useWords } from '@/store/views/settings'
import { Section } from '@/ui/settings/Group'
import { FootFields, HeadFields, OfficialFields } from './printedFields'
import { ShopCard } from './ShopCard'
import { TradeChoices } from './TradeChoices'

/** Who the business is on its documents, and what trade it is in. */
export function ShopSettings() {
  const { placeDetails } = useWords()
  return (
    <SettingsPage title={placeDetails} subtitle="تظهر في كل مستند">
      <ShopForm />
    </SettingsPage>
  )
}

function ShopForm() {
  // Held here, because the card shows these two while they are being typed.
  const name = useSettingText('merchantName')
  const city = useSettingText('merchantCity')
  // Given a trade, a personal space would lose sight of its books, and no choice leads back.
  const hasTrade = !isPersonal({ businessType: useSetting('businessType') })
  return (
    <>
      <ShopCard name={name.value.trim()} city={city.value.trim()} />
      {hasTrade && (
        <>
          <Section>النشاط</Section>
          <TradeChoices />
        </>
      )}
      <Section>الترويسة</Section>
      <HeadFields name={name} city={city} />
      <Section>بيانات رسمية</Section>
      <OfficialFields />
      <Section>أسفل الفاتورة</Section>
      <FootFields />
      <SavesItselfNote />
    </>
  )
}
