/*
 * Keeps one Firestore listener open per owner and turns its snapshots into a single state.
 * Metadata changes are included, because a cached store that the server confirms unchanged would
 * otherwise keep isFromDevice true.
 */
import { limit, onSnapshot, orderBy, query } from "firebase/firestore";
import { useEffect, useState } from "react";
import { ownerCollection } from "../core/backend/accountPaths";

export interface StoreSummary {
  id: string;
  name: string;
  address: string;
}

export type StoreState =
  { status: "loading" | "missing" | "failed" } | { status: "ready"; store: StoreSummary; isFromDevice: boolean };

/** The account's oldest store, as it is now on every device. */
export function useFirstStore(ownerUid: string): StoreState {
  const [state, setState] = useState<StoreState>({ status: "loading" });
  useEffect(() => {
    const oldest = query(ownerCollection(ownerUid, "stores"), orderBy("createdAt"), limit(1));
    return onSnapshot(
      oldest,
      { includeMetadataChanges: true },
      ({ docs: [document], metadata }) => {
        if (document) {
          const { name = "", address = "" } = document.data();
          setState({ status: "ready", store: { id: document.id, name, address }, isFromDevice: metadata.fromCache });
        } else {
          // An empty cache doesn't prove that the account has no store, so "missing" waits for the
          // server's answer. A later snapshot can still replace this "failed".
          setState({ status: metadata.fromCache ? "failed" : "missing" });
        }
      },
      () => setState({ status: "failed" }),
    );
  }, [ownerUid]);
  return state;
}
