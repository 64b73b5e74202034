import { useMemo } from 'react'

import { LIMITS } from '@/core/sales/formChoices'
import { useCategories } from '@/store/views/lists'
import { PickOrType } from '@/ui/pickers/PickOrType'

type CategoryFieldProps = {
  /** Empty for none, or while a new one is typed. */
  categoryId: string
  onChoose: (id: string) => void
  /** The name of a new one, which is made when the form is saved. */
  categoryName: string
  onType: (name: string) => void
}

/** The category in which goods stand. */
export function CategoryField({ categoryId, onChoose, categoryName, onType }: CategoryFieldProps) {
  const categories = useCategories('product')
  const offered = useMemo(
    () => [
      { value: '', label: 'بدون تصنيف' },
      ...(categories ?? [])
        .filter(({ id, archived }) => !archived || id === categoryId)
        .map(({ id, name }) => ({ value: id, label: name })),
    ],
    [categories, categoryId],
  )
  return (
    <PickOrType
      label="التصنيف"
      options={offered}
      value={categoryId}
      onChoose={onChoose}
      otherLabel="تصنيف جديد…"
      typed={categoryName}
      onType={onType}
      placeholder="اكتب اسم التصنيف"
      maxLength={LIMITS.group}
    />
  )
}
