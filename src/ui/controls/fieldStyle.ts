/** How everything that holds a value looks; `aria-invalid` turns it red. */
export const FIELD_STYLE =
  "min-h-11 w-full min-w-0 text-ellipsis rounded-control border border-line bg-surface px-3 text-input text-ink placeholder:text-muted focus:outline-2 focus:-outline-offset-1 focus:outline-ink disabled:cursor-not-allowed disabled:bg-surface-2 disabled:text-muted aria-invalid:border-bad aria-invalid:focus:outline-bad";
