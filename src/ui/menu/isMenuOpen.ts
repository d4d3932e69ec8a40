/** Whether a menu lies over the page. */
export const isMenuOpen = () => Boolean(globalThis.document?.querySelector('[role="menu"]'));
