/*
 * Shows two pickers, one for the home currency and one that adds a further currency, and saves
 * both kinds of change with `savePersonalSettings` through `runOrTell`. Adding is written at once.
 * Changing the home currency goes through a confirmation first, since the stored rates are quoted
 * against it.
 */
import { savePersonalSettings } from '@/books/personal/rates'
import { addableCurrencies, currencyOptions, pfCurrency } from '@/core/personal/currencies'
import { runOrTell } from '@/features/personal/rowActions/runOrTell'
import { showAlert } from '@/platform/device/alerts'
import { usePersonalCurrencies } from '@/store/views/personal'
import { useSetting } from '@/store/views/settings'
import { Picker } from '@/ui/pickers/Picker'
import { Group, Section } from '@/ui/settings/Group'
import { Stacked } from '@/ui/settings/rows'

/** The home currency, and those that the owner deals in besides. */
export function CurrencyChoices() {
  const { home, currencies } = usePersonalCurrencies()
  // Once nothing is left to add, the second picker is not drawn at all. Saving an addition sends
  // the full list and not just the new code: with LYD and USD present, picking EUR sends all
  // three.
  const addable = addableCurrencies({ personal: useSetting('personal') })
  // A space that stored no list yet has one all the same, which stays.
  const add = (code: string) => runOrTell(() => savePersonalSettings({ currencies: [...currencies, code] }))
  // Picking the current home currency again is ignored, so no question appears for a change that
  // changes nothing. The second picker is given no value and so keeps showing its placeholder
  // after a pick.
  return (
    <>
      <Section>العملات</Section>
      <Group>
        <Stacked label="العملة الأساسية" hint="تُعرض بها المجاميع وصافي ما تملك، وتُكتب الأسعار مقابلها.">
          <Picker
            title="العملة الأساسية"
            flow={false}
            value={home}
            options={currencyOptions(currencies)}
            onChange={(code) => code !== home && askToChangeHome(code)}
          />
        </Stacked>
        {addable.length > 0 && (
          <Stacked divided label="أضف عملة" hint="تظهر في الحسابات وأسعار الصرف.">
            <Picker
              title="أضف عملة"
              flow={false}
              placeholder="اختر عملة"
              value={undefined}
              options={currencyOptions(addable.map(({ code }) => code))}
              onChange={add}
            />
          </Stacked>
        )}
      </Group>
    </>
  )
}

/**
 * `home` is the candidate here, not the currency in force. Nothing is written until the second
 * button is pressed, and then only `home` is passed. No rate is converted along the way, which is
 * why the message asks the owner to write the others again.
 */
function askToChangeHome(home: string): void {
  showAlert({
    title: `${pfCurrency(home).name} عملة أساسية؟`,
    message:
      'تُعرض المجاميع بها من الآن. أسعار الصرف تُكتب مقابل العملة الأساسية، فاكتب أسعار العملات الأخرى بها من جديد.',
    buttons: [
      { text: 'إلغاء', style: 'cancel' },
      { text: 'غيّرها', onPress: () => runOrTell(() => savePersonalSettings({ home })) },
    ],
  })
}
