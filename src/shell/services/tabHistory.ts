const REMEMBERED_TABS = 6;

/** The tabs that "back" returns to, each once, the last one left at the end. */
export function rememberLeftTab<Tab extends string>(history: Tab[], left: Tab, entered: Tab): Tab[] {
  return [...history.filter((tab) => tab !== entered && tab !== left), left].slice(-REMEMBERED_TABS);
}
