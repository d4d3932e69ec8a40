import { create } from "zustand";

/** How often other devices have changed imports. Only the page of imports reads them. */
export const useImportChanges = create(() => ({ count: 0 }));

export const noteImportChange = () => useImportChanges.setState(({ count }) => ({ count: count + 1 }));
