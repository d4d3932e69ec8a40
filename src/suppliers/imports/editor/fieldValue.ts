/** A saved import holds 0 where nobody has typed anything: its field is empty. */
export const toFieldValue = (value: unknown) => (value as string | number | undefined) || "";
