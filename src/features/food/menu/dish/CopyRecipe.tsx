/*
 * Copies the recipe of one size over that of another, multiplied by a factor. The form is shown
 * only when some size has a recipe to give; otherwise a note says where to add one. Saving does
 * not write at once: it first opens a question that names both sizes and the factor, and the write
 * starts from the answer to it.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import { copySizeRecipe } from '@/books/catalogue/dishSizes'
import { hasRecipe } from '@/core/catalogue/recipes'
import type { RecordId } from '@/core/records/record'
import { writeMenu } from '@/features/food/menu/writeMenu'
import { showAlert } from '@/platform/device/alerts'
import { useMoneyText } from '@/store/views/moneyText'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { PanelForm } from '@/ui/forms/PanelForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { Picker } from '@/ui/pickers/Picker'
import { Muted } from '@/ui/text/Muted'
import { BrokenPieces } from './BrokenPieces'
import { type DishSize, factorOf } from './sizeForms'

type CopyRecipeProps = { sizes: readonly DishSize[]; onDone: () => void }

export function CopyRecipe({ sizes, onDone }: CopyRecipeProps) {
  if (sizes.some(({ product }) => hasRecipe(product))) return <CopyForm sizes={sizes} onDone={onDone} />
  return (
    <Muted style={styles.none}>
      لا يوجد حجم له مكونات بعد. أضف مكونات أحد الأحجام من «الأصناف»، ثم انسخها إلى بقية الأحجام من هنا.
    </Muted>
  )
}

function CopyForm({ sizes, onDone }: CopyRecipeProps) {
  const written = useMoneyText()
  const sources = sizes.filter(({ product }) => hasRecipe(product))
  // CopyRecipe mounts this form only when a source exists, so the first render finds one to start
  // with.
  const [fromId, setFrom] = useState<RecordId | undefined>(sources[0]?.product.id)
  // Starts at the first size that is not the source, whether or not it has a recipe already.
  const [toId, setTo] = useState(sizes.find(({ product }) => product.id !== fromId)?.product.id)
  const [typed, setTyped] = useState('')
  const { isBusy, error, submit } = useSubmit()

  const from = sources.find(({ product }) => product.id === fromId)
  const targets = sizes.filter(({ product }) => product.id !== fromId)
  // Looked up among the targets and not among all sizes, so a size can't be copied onto itself. If
  // the chosen target is then picked as the source, this becomes undefined and the form is
  // incomplete. The id is still remembered, so changing the source back restores the target.
  const to = targets.find(({ product }) => product.id === toId)
  // The suggestion follows both pickers, but a typed factor above zero stays in force when they
  // change.
  const { suggested, factor } = factorOf(typed, from?.product, to?.product.salePrice ?? 0)
  const optionsOf = (offered: readonly DishSize[]) =>
    offered.map(({ label, product }) => ({
      value: product.id,
      label,
      detail: written(product.salePrice),
    }))

  const ask = () => {
    if (!from || !to) return
    // Holds from, to and factor as they were when the question was opened, so what is written is
    // what its message says.
    const copy = () =>
      submit(async () => {
        // The size that receives the recipe comes first, the one that gives it second.
        await writeMenu(() => copySizeRecipe(to.product.id, from.product.id, factor))
        onDone()
      })
    showAlert({
      title: `استبدال مكونات ${to.label}`,
      message: `تصبح مكوناته مكونات ${from.label} مضروبة في ${factor}، وتُحذف مكوناته الحالية.`,
      buttons: [
        { text: 'تراجع', style: 'cancel' },
        { text: 'انسخ', onPress: copy },
      ],
    })
  }

  return (
    <PanelForm
      action="انسخ المكونات"
      busy={isBusy}
      incomplete={!from || !to}
      error={error}
      hasUnsavedWork={false}
      onSave={ask}
      onCancel={onDone}
    >
      <Picker label="من" value={fromId} options={optionsOf(sources)} onChange={setFrom} />
      <Picker label="إلى" value={to?.product.id} options={optionsOf(targets)} onChange={setTo} />
      <Field label="مضروبة في" hint="مقترح من السعرين.">
        <NumericInput placeholder={String(suggested)} value={typed} onChangeText={setTyped} />
      </Field>
      <BrokenPieces recipe={from?.product.recipe} factor={factor} />
    </PanelForm>
  )
}

const styles = StyleSheet.create({ none: { paddingHorizontal: 14, paddingBottom: 14 } })
