import type { Draft, TableReader } from "../../draft";
import { ServiceError } from "../../errors";

export interface PageVisit {
  /** What the page is about; empty where it needs no name. */
  id: string;
  query: URLSearchParams;
}

export interface PageAnswer {
  title: string;
  html: string;
  /** Where the browser goes instead of showing this. */
  next?: string;
}

export interface MarketplacePage {
  show(reader: TableReader, visit: PageVisit): PageAnswer;
  /** Somebody has sent a form of it. */
  act(draft: Draft, visit: PageVisit & { form: URLSearchParams }): PageAnswer;
}

/** What somebody wanted and can't have is written on the page. */
export function readRefusal(act: () => void): string {
  try {
    act();
    return "";
  } catch (error) {
    if (error instanceof ServiceError) return error.message;
    throw error;
  }
}
