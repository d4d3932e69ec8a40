/** Returns what a field shows. A saved import holds 0 where nothing was typed, and such a field stays empty. */
export const toFieldValue = (value: unknown) => (value as string | number | undefined) || "";
