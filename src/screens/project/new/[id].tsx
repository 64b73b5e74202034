import { useLocalSearchParams } from 'expo-router'

import { NewProject } from '@/features/projects/form/NewProject'

/** The address of a project that is opened for no given customer. */
const NOBODY = '_'

export default function NewProjectRoute() {
  const { id, edit } = useLocalSearchParams<{ id: string; edit?: string }>()
  return <NewProject customerId={id === NOBODY ? undefined : id} edited={edit} />
}
