import { create } from "zustand";

/**
 * How often other devices have changed imports, and how often this one has taken over what the cloud made of its own
 * changes. Only the page of imports reads them.
 */
export const useImportChanges = create(() => ({ count: 0, sentCount: 0 }));

export const noteImportChange = () => useImportChanges.setState(({ count }) => ({ count: count + 1 }));

export const noteSentImports = () => useImportChanges.setState(({ sentCount }) => ({ sentCount: sentCount + 1 }));
