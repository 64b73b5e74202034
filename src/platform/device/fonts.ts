import { useFonts } from 'expo-font'

/** Registers each file under its face name. True once text can be drawn, in the system's face if need be. */
export function useFaces(files: Readonly<Record<string, number>>): boolean {
  const [loaded, failure] = useFonts(files)
  return loaded || failure !== null
}
