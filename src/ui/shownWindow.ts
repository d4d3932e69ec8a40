import { createContext } from "react";

/**
 * The window that a part of the page is seen in. The designer of online stores shows buyers' pages in one of their own width,
 * inside the application's.
 */
export const ShownWindow = createContext<Window>(globalThis.window);

/** The same for what has an element at hand. */
export const getWindowOf = (element: Element | null): Window => element?.ownerDocument.defaultView ?? window;
