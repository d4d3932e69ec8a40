import { useEffect } from "react";
import { create } from "zustand";
import type { ThreadLoadState } from "../../chat/app/chatHost";
import type { DeveloperClientRecord } from "../../core/rules/accountRecords";
import { findAccount, refreshDeveloperDirectory } from "./accountDirectory";
import { listUnsentMessages, type SupportInboxThread } from "./support/inboxState";

/** What the parts of the makers' back office share while it is open. */
interface BackOffice {
  /** Of the row whose account lies open, or that account's uid. */
  selectedAccount: string;
  /** As the last refresh found them. The list that is followed comes from the shell. */
  refreshedAccounts: readonly DeveloperClientRecord[];
  isInboxOpen: boolean;
  /** Whose conversations alone the inbox shows. */
  inboxAccount: string;
  /** The conversation that the inbox is to open. */
  requestedThread: SupportInboxThread | null;
  /** From where the inbox was opened, and where it leads back to. */
  accountBefore: string;
  /** Rises when the inbox is to be read anew, whatever it has. */
  inboxReloads: number;
  /** What the inbox has read so far: it writes them here. */
  threads: readonly SupportInboxThread[];
  areThreadsLoading: boolean;
  /** Why the list couldn't be read. */
  inboxError: string;
  /** By a conversation's key, while its messages are read, and when they couldn't be. */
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
 * For the page itself, which finds the stores as they are now. Nothing of the clients stays behind when it is left; what React
 * takes away to put it back at once stays.
 */
export const useBackOfficeVisit = (): void => useEffect(enterBackOffice, []);

export function enterBackOffice(): () => void {
  isLeft = false;
  // Staff may send photos too, and write nothing into the directory. Whoever presses the button is told of a failure.
  refreshAccounts().catch(() => {});
  return () => {
    isLeft = true;
    queueMicrotask(forgetClientsOnceLeft);
  };
}

/** What is still on its way to a store stays until it is there. */
export function forgetClientsOnceLeft(): void {
  if (!isLeft) return;
  useBackOffice.setState(({ threads }) => {
    const unsent = threads.filter((thread) => listUnsentMessages(thread).length > 0);
    return { ...closed, threads: unsent.map((thread) => ({ ...thread, messages: null, readUntil: "" })) };
  }, true);
}

export const selectAccount = (selectedAccount: string) => useBackOffice.setState({ selectedAccount });

/** All conversations, or those of one account. */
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

/** In the place of the account's window, which may lie over the inbox. */
const showInbox = (shown: Pick<BackOffice, "inboxAccount" | "requestedThread">) =>
  useBackOffice.setState(({ isInboxOpen, selectedAccount, accountBefore }) => ({
    ...shown,
    isInboxOpen: true,
    selectedAccount: "",
    accountBefore: isInboxOpen ? accountBefore : selectedAccount,
  }));

export const reloadSupportInbox = () =>
  useBackOffice.setState(({ inboxReloads }) => ({ inboxReloads: inboxReloads + 1 }));

/** Of an account that the list doesn't reach. False when there is none; fails where the directory can't be read. */
export async function addAccount(uidOrEmail: string): Promise<boolean> {
  const account = await findAccount(uidOrEmail);
  if (account && !isLeft) {
    useBackOffice.setState(({ refreshedAccounts }) => ({ refreshedAccounts: [...refreshedAccounts, account] }));
  }
  return account !== null;
}

/**
 * Fails where the directory can't be read: what was there stays. Accounts that only a search reached are read again too, and one
 * that is found meanwhile isn't taken away.
 */
export async function refreshAccounts(): Promise<void> {
  const before = useBackOffice.getState().refreshedAccounts;
  const listed = await refreshDeveloperDirectory();
  const others = await Promise.all(leaveOut(before, listed).map(({ uid = "" }) => findAccount(uid)));
  if (isLeft) return;
  const read = [...listed, ...others.filter((account) => account !== null)];
  useBackOffice.setState(({ refreshedAccounts }) => ({
    refreshedAccounts: [...read, ...leaveOut(refreshedAccounts, [...before, ...read])],
  }));
}

function leaveOut(accounts: readonly DeveloperClientRecord[], known: readonly DeveloperClientRecord[]) {
  const uids = new Set(known.map(({ uid }) => uid));
  return accounts.filter(({ uid }) => !uids.has(uid));
}
