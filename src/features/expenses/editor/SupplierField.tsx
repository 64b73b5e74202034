import { type ComponentProps, useMemo } from 'react'

import { useSuppliers } from '@/store/views/lists'
import { Picker } from '@/ui/pickers/Picker'

type SupplierFieldProps = Omit<ComponentProps<typeof Picker<string>>, 'options'>

/** One of the suppliers, or the empty text for none. Draws nothing in a business without any. */
export function SupplierField(props: SupplierFieldProps) {
  const suppliers = useSuppliers()
  const options = useMemo(
    () => (suppliers ?? []).map(({ id, name, phone }) => ({ value: id, label: name, detail: phone })),
    [suppliers],
  )
  if (options.length === 0) return null
  return <Picker {...props} options={[{ value: '', label: 'بدون مورّد' }, ...options]} />
}
