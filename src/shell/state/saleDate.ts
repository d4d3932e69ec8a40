import { create } from "zustand";

/**
 * The other day under which each person records their next sale, as YYYY-MM-DD, by whose cart it is. Only the open page
 * knows it: after a reload it is today again.
 */
export const useSaleDates = create<Record<string, string>>(() => ({}));

export const forgetSaleDates = () => useSaleDates.setState({}, true);

export function createSaleDateActions(draftScope: string) {
  return {
    onSetBackdatedSaleDate: (date: string) => useSaleDates.setState({ [draftScope]: date }),
    onClearBackdatedSaleDate: () => useSaleDates.setState({ [draftScope]: "" }),
  };
}
