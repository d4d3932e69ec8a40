import { useState } from "react";
import { useStore } from "zustand";
import { type AccountTrashServices, createAccountTrash, createAccountTrashActions } from "./accountTrash";

/** Holds the deleted accounts while the back office is open. */
export function useAccountTrash(services: AccountTrashServices) {
  const [trash] = useState(createAccountTrash);
  return { ...useStore(trash), ...createAccountTrashActions(trash, services) };
}
