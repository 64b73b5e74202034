/*
 * Lets the user say what a file holds, save a template for it and choose the file. The kind, the
 * error and the last result come from the state it is given, so the outcome of a finished import
 * appears here above the form. Choosing calls state.choose, and the button is busy while the file
 * is read.
 */
import { StyleSheet, View } from 'react-native'

import { IMPORT_KINDS } from '@/core/imports/kinds'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { FormBar } from '@/ui/forms/FormBar'
import { OptionRows } from '@/ui/forms/OptionRows'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TextLink } from '@/ui/forms/TextLink'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { alertRefusal } from '@/ui/notices/refusals'
import { PageHeader } from '@/ui/page/PageHeader'
import { Panel } from '@/ui/panels/Panel'
import { Muted } from '@/ui/text/Muted'
import { downloadTemplate } from './downloadTemplate'
import { EarlierImports } from './EarlierImports'
import { ImportResult } from './ImportResult'
import type { ImportState } from './useImport'

/** Before a file is chosen: what it holds, and what was imported before. */
export function ImportStart({ state }: { state: ImportState }) {
  // result belongs to the previous run and error to the current attempt, so both can be on screen
  // together.
  const { kind, setKind, error, result, isReading, choose, forgetResult } = state
  // The template follows the business: a pharmacy asks for the scientific name, and the wholesale
  // price depends on its own setting.
  const isPharmacy = useSetting('businessType') === 'pharmacy'
  const wholesalePrice = Boolean(useSetting('wholesalePrices'))

  // The failure is caught here because nothing that calls this waits for the promise. It is shown
  // as an alert, apart from error in the bar below, which belongs to the state of the import.
  const saveTemplate = () =>
    downloadTemplate(kind, undefined, { scientificName: isPharmacy, wholesalePrice }).catch((failure) =>
      alertRefusal(failure, 'تعذّر حفظ النموذج'),
    )

  // Undoing an earlier import calls forgetResult, since the card above might otherwise go on
  // telling of records that have been taken back. The promise that an import can be undone is left
  // out of the text for invoices.
  return (
    <>
      <PageHeader title="الاستيراد من ملف" back />
      <FormScroll contentContainerStyle={styles.page}>
        {result && <ImportResult result={result} />}
        <Panel title="ما الذي في ملفك؟" icon="import">
          <View style={styles.body}>
            <OptionRows value={kind} onChange={setKind} options={IMPORT_KINDS} />
            <Muted size={12.5}>
              ملف من برنامج جداول (xlsx أو xls) أو ملف نصي (csv)، أول سطر فيه عناوين الأعمدة. ترى ما سيُكتب قبل
              أن يُكتب{kind === 'invoices' ? '' : '، وتستطيع التراجع بعده عمّا أضافه'}.
            </Muted>
            <TextLink icon="documents" label="نزّل نموذجًا تملؤه" onPress={saveTemplate} />
          </View>
        </Panel>
        <EarlierImports onUndo={forgetResult} />
      </FormScroll>
      <FormBar>
        <RefusalNote text={error} />
        <Button busy={isReading} onPress={choose}>
          اختر الملف
        </Button>
      </FormBar>
    </>
  )
}

const styles = StyleSheet.create({
  page: { gap: 12, paddingHorizontal: 16, paddingBottom: 24 },
  body: { gap: 12, paddingHorizontal: 14, paddingBottom: 14 },
})
