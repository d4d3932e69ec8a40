import { create } from "zustand";
import type { ChatChange, ChatKind } from "./chatChange";

/** What somebody did in a chat on this device. It lies over what the cloud sends until that has it too. */
export interface UnsentChange extends ChatChange {
  id: string;
  kind: ChatKind;
  storeId: string;
  /** The cloud has it from that state of the chat on, which may still be on its way to this device. */
  inCloudSince: string;
  isRefused: boolean;
}

/** Oldest first. */
export const useUnsentChanges = create<{ changes: readonly UnsentChange[] }>(() => ({ changes: [] }));
