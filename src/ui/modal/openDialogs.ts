/** Whether any dialog stands over the page. */
export const isDialogOpen = () => document.querySelector("[data-quorvi-modal-backdrop]") !== null;
