/** Whether any dialog stands over the page. */
export const isDialogOpen = () => document.querySelector("[data-quorvi-modal-backdrop]") !== null;

/** Whether the newest dialog stands over the element, and not around it. */
export function isUnderDialog(element: Element): boolean {
  const newest = [...document.querySelectorAll("[aria-modal='true']")].at(-1);
  return newest !== undefined && !newest.contains(element);
}
