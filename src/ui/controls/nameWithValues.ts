/** The accessible name of a button that also shows figures: whoever hears the screen hears them too. */
export function nameWithValues(name: string, ...values: (string | number | false | undefined)[]): string {
  const shown = values.filter(Boolean).join(", ");
  return shown ? `${name}: ${shown}` : name;
}
