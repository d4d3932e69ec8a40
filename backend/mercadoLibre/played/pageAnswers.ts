import type { Draft, TableReader } from "../../draft";
import { ServiceError } from "../../errors";

export interface PageVisit {
  /** The id of what the page shows. Empty for pages that need none. */
  id: string;
  query: URLSearchParams;
}

export interface PageAnswer {
  title: string;
  html: string;
  /** The address that the browser goes to instead of showing this answer. */
  next?: string;
  /** The id of the seller for whom a form has changed something. Quorvi gets a notice. */
  newsOf?: string;
}

export interface MarketplacePage {
  show(reader: TableReader, visit: PageVisit): PageAnswer;
  /** Handles a form that was sent from the page. */
  act(draft: Draft, visit: PageVisit & { form: URLSearchParams }): PageAnswer;
}

/** Returns why something was refused, as a text for the page. Empty if it worked. */
export function readRefusal(act: () => void): string {
  try {
    act();
    return "";
  } catch (error) {
    if (error instanceof ServiceError) return error.message;
    throw error;
  }
}
