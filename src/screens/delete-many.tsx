/*
 * Turns the address into the list that `DeleteMany` works on and whether it starts chosen.
 */
import { useLocalSearchParams } from 'expo-router'

import { DeleteMany } from '@/features/trash/bulkDelete/DeleteMany'

type Address = { scope?: string; id?: string; ids?: string; clear?: string }

export default function DeleteManyRoute() {
  const { scope, id = '', ids = '', clear } = useLocalSearchParams<Address>()
  // A customer comes as a single `id`, other scopes as `ids` split at commas. `String` also joins
  // a parameter named twice: a and b become "a,b", then two ids.
  return (
    <DeleteMany
      scope={scope}
      ids={scope === 'customer' ? [id] : String(ids).split(',')}
      startsChosen={scope === 'invoices' || (scope === 'customer' && clear === '1')}
    />
  )
}
