import { useEffect } from "react";
import { create } from "zustand";
import type { ThreadLoadState } from "../../chat/app/chatHost";
import { trackBackOfficePanel } from "../../core/diagnostics/firestoreDebug/panelTrackers";
import type { DeveloperClientRecord } from "../../core/rules/accountRecords";
import { findAccount, refreshDeveloperDirectory } from "./accountDirectory";
import { listUnsentMessages, type SupportInboxThread } from "./support/inboxState";

/** The state that the parts of the back office share while it is open. */
interface BackOffice {
  /** The key of the row whose account is open, or the uid of that account. */
  selectedAccount: string;
  /** The accounts that the last refresh found. Those that are kept up to date come from the shell. */
  refreshedAccounts: readonly DeveloperClientRecord[];
  isInboxOpen: boolean;
  /** The uid of the account whose conversations the inbox shows. Empty for all. */
  inboxAccount: string;
  /** The conversation that the inbox should open. */
  requestedThread: SupportInboxThread | null;
  /** The account that was open before the inbox, and is opened again when the inbox closes. */
  accountBefore: string;
  /** Rises when the inbox should be read again, whatever it has already. */
  inboxReloads: number;
  /** The conversations. The inbox writes here what it has read so far. */
  threads: readonly SupportInboxThread[];
  areThreadsLoading: boolean;
  /** Why the list couldn't be read. */
  inboxError: string;
  /** The state of reading messages, by the key of their conversation. */
  messageLoads: Record<string, ThreadLoadState>;
}

const closed: BackOffice = {
  selectedAccount: "",
  refreshedAccounts: [],
  isInboxOpen: false,
  inboxAccount: "",
  requestedThread: null,
  accountBefore: "",
  inboxReloads: 0,
  threads: [],
  areThreadsLoading: false,
  inboxError: "",
  messageLoads: {},
};

export const useBackOffice = create<BackOffice>(() => closed);

let isLeft = false;

/**
 * Reads the accounts when the page opens, and removes all clients' data when it is left. The removal waits a moment,
 * because React can unmount a component and mount it again at once.
 */
export const useBackOfficeVisit = (): void => useEffect(enterBackOffice, []);

export function enterBackOffice(): () => void {
  isLeft = false;
  // The failure is ignored here, because staff who may only send photos can't write to the directory. Pressing the
  // button reports it.
  refreshAccounts().catch(() => {});
  return () => {
    isLeft = true;
    queueMicrotask(forgetClientsOnceLeft);
  };
}

/**
 * Removes the clients' data once the page was left. Conversations with messages that aren't sent yet are kept until
 * they are.
 */
export function forgetClientsOnceLeft(): void {
  if (!isLeft) return;
  useBackOffice.setState(({ threads }) => {
    const unsent = threads.filter((thread) => listUnsentMessages(thread).length > 0);
    return { ...closed, threads: unsent.map((thread) => ({ ...thread, messages: null, readUntil: "" })) };
  }, true);
}

export const selectAccount = (selectedAccount: string) => useBackOffice.setState({ selectedAccount });

/** Opens all conversations, or those of one account. */
export const openSupportInbox = (inboxAccount = "") => showInbox({ inboxAccount, requestedThread: null });

export const closeSupportInbox = () =>
  useBackOffice.setState(({ accountBefore }) => ({
    isInboxOpen: false,
    inboxAccount: "",
    requestedThread: null,
    selectedAccount: accountBefore,
    accountBefore: "",
  }));

export const openSupportThread = (thread: SupportInboxThread, accountUid = "") =>
  showInbox({ inboxAccount: thread.clientUid || accountUid, requestedThread: thread });

/** Opens the inbox and closes the account's window, which would otherwise lie over it. */
const showInbox = (shown: Pick<BackOffice, "inboxAccount" | "requestedThread">) =>
  useBackOffice.setState(({ isInboxOpen, selectedAccount, accountBefore }) => ({
    ...shown,
    isInboxOpen: true,
    selectedAccount: "",
    accountBefore: isInboxOpen ? accountBefore : selectedAccount,
  }));

export const reloadSupportInbox = () =>
  useBackOffice.setState(({ inboxReloads }) => ({ inboxReloads: inboxReloads + 1 }));

/**
 * Adds an account that isn't in the list. Resolves to false when it doesn't exist, and rejects when the directory can't
 * be read.
 */
export async function addAccount(uidOrEmail: string): Promise<boolean> {
  const account = await findAccount(uidOrEmail);
  if (account && !isLeft) {
    useBackOffice.setState(({ refreshedAccounts }) => ({ refreshedAccounts: [...refreshedAccounts, account] }));
  }
  return account !== null;
}

/**
 * Reads the accounts again, including those that were only found by a search. Accounts that are added meanwhile are
 * kept. Rejects when the directory can't be read, and then changes nothing.
 */
export async function refreshAccounts(): Promise<void> {
  const before = useBackOffice.getState().refreshedAccounts;
  const listed = await refreshDeveloperDirectory();
  const others = await Promise.all(leaveOut(before, listed).map(({ uid = "" }) => findAccount(uid)));
  if (isLeft) return;
  const read = [...listed, ...others.filter((account) => account !== null)];
  const remoteReadsEstimated = listed.length + others.length;
  trackBackOfficePanel({ operation: "refresh", resultCount: read.length, remoteReadsEstimated });
  useBackOffice.setState(({ refreshedAccounts }) => ({
    refreshedAccounts: [...read, ...leaveOut(refreshedAccounts, [...before, ...read])],
  }));
}

function leaveOut(accounts: readonly DeveloperClientRecord[], known: readonly DeveloperClientRecord[]) {
  const uids = new Set(known.map(({ uid }) => uid));
  return accounts.filter(({ uid }) => !uids.has(uid));
}
