/*
 * Serves pictures, draws pages for visits and passes posted forms to the page that handles them. A
 * page is found by the start of the path, and the rest of the path reaches it as an id. The first
 * match wins, so in the table a path that begins another one has to stand after it.
 */
import type { Database } from "../../database";
import { ServiceError } from "../../errors";
import type { Exchange, Service } from "../../exchange";
import { type MarketplaceCalls, receiveNews } from "../marketplaceCalls";
import { authorizationPage } from "./authorizationPage";
import { itemPage } from "./itemPage";
import { pictures } from "./offeredGoods";
import type { MarketplacePage, PageAnswer } from "./pageAnswers";
import { writePage } from "./pageLayout";
import { AUTHORIZATION_PATH, getItemPath, getPicturePath, getSellerPath, MARKETPLACE_PATH } from "./paths";
import { homePage, sellerPage } from "./sellerPages";

/** The pages, by the beginning of their path. The rest of the path is the id of what they show. */
const pages: [path: string, page: MarketplacePage][] = [
  [AUTHORIZATION_PATH, authorizationPage],
  [getItemPath(""), itemPage],
  [getSellerPath(""), sellerPage],
  [MARKETPLACE_PATH, homePage],
];

/**
 * Group 1 captures the picture's name, and the anchors keep longer paths from matching.
 */
const PICTURE_PATH = new RegExp(`^${getPicturePath("([a-z0-9-]+)")}$`);

/** Serves the pages of the marketplace that the local backend simulates, for sellers and buyers. */
export function createMarketplacePages(database: Database, calls: MarketplaceCalls): Service {
  return {
    async handle(exchange) {
      const { path, url, method } = exchange;
      const picture = pictures.get(PICTURE_PATH.exec(path)?.[1] ?? "");
      if (picture) {
        const headers = { "Content-Type": "image/svg+xml", "Cache-Control": "public, max-age=3600" };
        exchange.response.writeHead(200, headers).end(picture);
        return;
      }
      const [start, page] = pages.find(([begin]) => path.startsWith(begin)) ?? [];
      if (!start || !page) throw new ServiceError("NOT_FOUND", `The marketplace has no page ${path}.`);
      const visit = { id: path.slice(start.length), query: url.searchParams };
      if (method !== "POST") return answer(exchange, page.show(database, visit));
      // The form is read before the change starts, because act works on the draft without waiting
      // for anything.
      const form = await exchange.readForm();
      const done = await calls.change((draft) => page.act(draft, { ...visit, form }));
      // Runs once the change has resolved, and the buyer's answer waits for it.
      if (done.newsOf) await receiveNews(calls, { sellerId: done.newsOf });
      answer(exchange, done);
    },
  };
}

function answer(exchange: Exchange, { title, html, next }: PageAnswer): void {
  // A 303 makes the browser fetch the next address with GET, so the form isn't posted again there.
  if (next) exchange.response.writeHead(303, { Location: next }).end();
  else exchange.answerPage(writePage(title, html));
}
