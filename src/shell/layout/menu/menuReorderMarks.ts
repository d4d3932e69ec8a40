/** The page says that its menu is being arranged: to the style sheet, and to the Android shell. */
export function markMenuReorder(): void {
  document.body.dataset.quorviMenuReorderActive = "true";
}

/** The Android shell leaves marks of its own, also when it was interrupted. */
export function clearMenuReorderMarks(): void {
  delete document.body.dataset.quorviMenuReorderActive;
  document.getElementById("quorvi-native-menu-reorder-status")?.remove();
  for (const entry of document.querySelectorAll("[data-quorvi-native-menu-dragging]")) {
    entry.removeAttribute("data-quorvi-native-menu-dragging");
  }
}
