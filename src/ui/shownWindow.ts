import { createContext } from "react";

/**
 * The window that a part of the page is seen in. The designer of online stores shows buyers' pages in one of their own width,
 * inside the application's.
 */
export const ShownWindow = createContext<Window>(globalThis.window);

/** The window that shows this element. */
export const getWindowOf = (element: Element | null): Window => element?.ownerDocument.defaultView ?? window;
