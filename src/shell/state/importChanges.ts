import { create } from "zustand";

/** How often other devices have changed imports. The page of imports reads them by itself: no other page shows any. */
export const useImportChanges = create(() => ({ count: 0 }));

export const noteImportChange = () => useImportChanges.setState(({ count }) => ({ count: count + 1 }));
