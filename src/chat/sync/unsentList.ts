import { create } from "zustand";
import type { ChatChange, ChatKind } from "./chatChange";

/**
 * What somebody has done in a chat on this device. It is applied to the cloud's conversations until they contain it.
 */
export interface UnsentChange extends ChatChange {
  id: string;
  kind: ChatKind;
  storeId: string;
  /**
   * The time of the first version of the chat that contains the change. That version may not have arrived on this
   * device yet. Empty until the change was sent.
   */
  inCloudSince: string;
  isRefused: boolean;
}

/** The unsent changes, oldest first. */
export const useUnsentChanges = create<{ changes: readonly UnsentChange[] }>(() => ({ changes: [] }));
