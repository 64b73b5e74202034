import type { Project } from '@/core/projects/project'

/** A project in a list to choose from, told apart from its namesakes by whose it is. */
export function projectOption({ id, name, customerName }: Project) {
  return { value: id, label: customerName ? `${name} · ${customerName}` : name }
}
