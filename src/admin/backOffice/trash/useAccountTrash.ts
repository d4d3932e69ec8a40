import { useState } from "react";
import { useStore } from "zustand";
import { type AccountTrashServices, createAccountTrash, createAccountTrashActions } from "./accountTrash";

/** The trash of the back office, for as long as that is open. */
export function useAccountTrash(services: AccountTrashServices) {
  const [trash] = useState(createAccountTrash);
  return { ...useStore(trash), ...createAccountTrashActions(trash, services) };
}
