/** Of a button that shows more than it is called by: whoever hears the screen hears the figures on it too. */
export function nameWithValues(name: string, ...values: (string | number | false | undefined)[]): string {
  const shown = values.filter(Boolean).join(", ");
  return shown ? `${name}: ${shown}` : name;
}
