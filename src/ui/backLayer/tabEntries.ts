import {
  type BackNavigationTab,
  backNavigationTabOpenValues,
  normalizeBackNavigationTab,
  ROOT_TAB,
} from "./backNavigationTabs";
import { readHistoryState } from "./historyState";
import { pushHistoryEntry, replaceHistoryEntry } from "./historySteps";

/**
 * The shell's tabs in the browser's history. Below them all lies the base entry: whoever reaches it is about to leave.
 *
 *   base (pos) ── pos ── inventory ── trends
 *
 * Each entry lists the tabs on the way to it. Once there are six, the next tab takes the place of the current entry, so
 * that a day's work doesn't have to be stepped back through.
 */
const MAX_VISITED_TABS = 6;

type GuardReason = "native-file-picker" | "layer-rebound" | "exit-rebound";

export function writeBaseEntry(): void {
  const state = {
    ...readHistoryState(history.state),
    quorviInternalView: false,
    velmOrkBase: true,
    quorviExitGuard: true,
    quorviInternalBaseTab: ROOT_TAB,
    ...describeVisit([ROOT_TAB]),
  };
  replaceHistoryEntry(state, getTabAddress(ROOT_TAB));
}

export function pushFirstTabEntry(tab: BackNavigationTab): void {
  const origin = tab === ROOT_TAB ? { source: "mount" } : { source: "mount-open-target", quorviInternalFrom: ROOT_TAB };
  pushHistoryEntry(describeTab(tab, origin), getTabAddress(tab));
}

/** Adds nothing when the current entry is the tab's already, as after a step back to it. */
export function writeTabEntry(tab: BackNavigationTab): void {
  const { quorviInternalView, quorviInternalTab } = readHistoryState(history.state);
  const isShown = quorviInternalView === true && quorviInternalTab === tab;
  if (isShown && readOpenValue() === backNavigationTabOpenValues[tab]) return;

  const state = describeTab(tab, { source: "active-tab-change" });
  const isFull = readVisitedTabs().length >= MAX_VISITED_TABS;
  const isOpenedFromParent = tab === "trends" && readEntryTab(history.state) === "inventory";
  if (isFull && !isOpenedFromParent) replaceHistoryEntry(state, getTabAddress(tab));
  else pushHistoryEntry(state, getTabAddress(tab));
}

/** Restores the entry that a press on "back" used up, when the person stays on the tab. */
export function pushGuardEntry(tab: BackNavigationTab, reason: GuardReason): void {
  const state = describeTab(tab, { velmOrkGuard: true, quorviGuardReason: reason });
  pushHistoryEntry(state, getTabAddress(tab));
}

/** The tab of the entry that a step in the history has just reached. */
export function readEntryTab(state: unknown): BackNavigationTab | undefined {
  const { quorviInternalView, quorviInternalTab, quorviInternalOpen } = readHistoryState(state);
  if (quorviInternalView !== true) return normalizeBackNavigationTab(readOpenValue());
  return normalizeBackNavigationTab(quorviInternalTab) ?? normalizeBackNavigationTab(quorviInternalOpen);
}

function describeTab(tab: BackNavigationTab, details: object): object {
  const visited = readVisitedTabs();
  return {
    quorviInternalView: true,
    quorviInternalTab: tab,
    quorviInternalOpen: backNavigationTabOpenValues[tab],
    quorviInternalAt: Date.now(),
    ...describeVisit(visited.at(-1) === tab ? visited : [...visited, tab].slice(-MAX_VISITED_TABS)),
    ...details,
  };
}

function describeVisit(visited: BackNavigationTab[]): object {
  return {
    quorviInternalStack: visited,
    quorviInternalDepth: visited.length,
    quorviInternalHistoryLimit: MAX_VISITED_TABS,
  };
}

function readVisitedTabs(): BackNavigationTab[] {
  const { quorviInternalStack } = readHistoryState(history.state);
  if (!Array.isArray(quorviInternalStack)) return [];
  return quorviInternalStack.map(normalizeBackNavigationTab).filter((tab) => tab !== undefined);
}

function readOpenValue(): string | null {
  return new URLSearchParams(location.search).get("open");
}

function getTabAddress(tab: BackNavigationTab): string {
  const address = new URL(location.href);
  // This parameter belongs to the page that was asked for with it.
  if (readOpenValue() !== backNavigationTabOpenValues[tab]) address.searchParams.delete("section");
  address.searchParams.set("open", backNavigationTabOpenValues[tab]);
  return address.href;
}
