import { alertRefusal } from '@/ui/notices/refusals'

/** For an action that runs at once: the only thing to hear of it is that it failed. */
export function runOrTell(write: () => Promise<unknown>, failed = 'تعذّر الحفظ'): void {
  write().catch((error: unknown) => alertRefusal(error, failed))
}
