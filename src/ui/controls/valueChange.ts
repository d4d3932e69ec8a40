/** The part of a change event that forms read, from controls whose value isn't the text in their element. */
export interface ValueChange {
  target: { value: string; name: string; id: string };
  currentTarget: { value: string; name: string; id: string };
}

export function createValueChange(value: string, { name = "", id = "" }: { name?: string; id?: string }): ValueChange {
  const target = { value, name, id };
  return { target, currentTarget: target };
}
