import type { RunChange } from "../draft";
import { ServiceError } from "../errors";
import type { Service } from "../exchange";
import type { PlainRecord } from "../firestore/values";
import type { Marketplace } from "../services/marketplace";
import { keepAnswer } from "./authorization";
import { CONNECTION_TABLE, type Connection } from "./connections";
import { noteSeller } from "./knownSellers";

/**
 * The marketplace calls these addresses by itself. On a project it has to call the function `site` for that: at the
 * site's own address, a browser would open the application.
 */
export const MARKETPLACE_CALLS_PATH = "/mercado-libre";
export const PERMISSION_PATH = `${MARKETPLACE_CALLS_PATH}/permission`;
const NOTICES_PATH = `${MARKETPLACE_CALLS_PATH}/notices`;

export interface MarketplaceCalls {
  change: RunChange;
  /** Missing when the marketplace isn't connected. */
  marketplace?: Marketplace;
}

/** Receives sellers who come back with their answer, and notices that something is new. */
export const createMarketplaceReceiver = (calls: MarketplaceCalls): Service => ({
  async handle(exchange) {
    if (exchange.path === PERMISSION_PATH && exchange.method === "GET") {
      requireMarketplace(calls);
      const address = await calls.change((draft) => keepAnswer(draft, exchange.url.searchParams));
      exchange.response.writeHead(303, { Location: address }).end();
    } else if (exchange.path === NOTICES_PATH && exchange.method === "POST") {
      await receiveNews(calls, await exchange.readJson());
      exchange.answerJson({ received: true });
    } else throw new ServiceError("NOT_FOUND", `Nothing is served at ${exchange.path}.`);
  },
});

/**
 * Handles a notice that something is new at a seller's account: the stores that sell from it exchange their news
 * (`exchangeNews.ts`). Anybody can send one, so it is no more than a reason to ask.
 */
export async function receiveNews(calls: MarketplaceCalls, notice: PlainRecord): Promise<void> {
  const sellerId = requireMarketplace(calls).readNotice(notice);
  await calls.change((draft) => {
    for (const [, connection] of draft.find<Connection>(CONNECTION_TABLE, { sellerId })) {
      noteSeller(draft, connection, { noticeId: draft.newId() });
    }
  });
}

function requireMarketplace({ marketplace }: MarketplaceCalls): Marketplace {
  if (marketplace) return marketplace;
  throw new ServiceError("NOT_FOUND", "Mercado Libre isn't connected here.");
}
