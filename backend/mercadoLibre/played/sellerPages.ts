/*
 * Answers the marketplace's list of sellers and the page of a single seller. Showing a page only
 * reads. A form sent from the seller's page first changes rows through the draft, and then the
 * same `describeSeller` that shows the page builds the answer from that draft. The names and
 * values of the form fields written there are what `act` looks for, so both have to change
 * together.
 */
import { sanitizePlainText } from "../../../src/core/rules/text";
import type { Draft, RowReader } from "../../draft";
import { ServiceError } from "../../errors";
import { escapeHtml } from "../../pages";
import { countListing } from "../listings";
import { listListings } from "./listings";
import { publishByHand } from "./openSeller";
import type { MarketplacePage, PageAnswer } from "./pageAnswers";
import { formatPesos, statusLabels, writeNotice, writePicture } from "./pageLayout";
import { getItemPath, getSellerPath } from "./paths";
import { listPurchases, type Purchase, payOut } from "./purchases";
import { findSeller, SELLER_TABLE, type Seller } from "./sellers";

/**
 * Serves both the input's `maxlength` and the reading of the form, because a browser's limit
 * doesn't bind whoever posts directly.
 */
const LONGEST_TITLE = 60;

export const homePage: MarketplacePage = {
  show(reader) {
    const sellers = [...reader.rows<Seller>(SELLER_TABLE)].map(([id, { nickname }]) => {
      return `<li><a href="${getSellerPath(id)}">${nickname}</a></li>`;
    });
    const none = "<p>Todavía no hay vendedores. Conecta una tienda en Quorvi, en Administración, Canales de venta.</p>";
    return {
      title: "Vendedores",
      html: sellers.length > 0 ? `<ul class="card">${sellers.join("")}</ul>` : none,
    };
  },
  act: () => {
    throw new ServiceError("NOT_FOUND", "This page has no form.");
  },
};

/** Shows what the seller has published and sold. The connection to Quorvi can be cut here. */
export const sellerPage: MarketplacePage = {
  show: (reader, { id }) => describeSeller(reader, id),

  // The page has three separate forms, and the field that arrives tells which one was sent: "pay",
  // "title" or "line". `next` sends the browser back to the page's own address.
  act(draft, { id, form }) {
    const paidId = form.get("pay");
    if (paidId) payOut(draft, paidId);
    if (form.has("title")) publishByHand(draft, id, readListing(form));
    if (form.has("line")) setLine(draft, id, form.get("line") === "cut");
    return { ...describeSeller(draft, id), next: getSellerPath(id), newsOf: id };
  },
};

/**
 * A missing price becomes 0 and an unreadable one NaN; `publishByHand` publishes nothing for
 * either. Empty names between commas are dropped: "S, M,, L" gives S, M and L.
 */
const readListing = (form: URLSearchParams) => ({
  title: sanitizePlainText(form.get("title"), LONGEST_TITLE),
  price: Number(form.get("price")),
  variations: sanitizePlainText(form.get("variations"), LONGEST_TITLE)
    .split(",")
    .map((name) => name.trim())
    .filter(Boolean),
});

/**
 * `set` gets the whole row, so the seller's other fields are spread in first. An unknown id throws
 * before anything is written.
 */
function setLine(draft: Draft, sellerId: string, isCutOff: boolean): void {
  draft.set(SELLER_TABLE, sellerId, { ...requireSeller(draft, sellerId), isCutOff });
}

function requireSeller(reader: RowReader, id: string): Seller {
  const seller = findSeller(reader, id);
  if (!seller) throw new ServiceError("NOT_FOUND", "The marketplace has no such seller.");
  return seller;
}

/**
 * Takes any `RowReader`, so `show` can pass its reader and `act` its draft. An unknown seller
 * throws NOT_FOUND.
 */
function describeSeller(reader: RowReader, id: string): PageAnswer {
  const { nickname, isCutOff } = requireSeller(reader, id);
  const listings = listListings(reader, id, "").map(
    (listing) =>
      `<li>${writePicture(listing, 40)}<span><a href="${getItemPath(listing.id)}">${escapeHtml(listing.title)}</a>
      <span class="muted">${statusLabels[listing.status]}</span></span><span>${countListing(listing)}</span></li>`,
  );
  // `listPurchases` asks for the newest 20, so older sales don't appear here and can't be paid
  // from this page.
  const purchases = listPurchases(reader, id).map(writePurchase);
  // The button's value names the state to switch to, not the present one: "cut" sets `isCutOff`,
  // "mended" clears it.
  const line = isCutOff
    ? `${writeNotice("La línea con Quorvi está cortada: ninguno se entera de lo que vende el otro.")}
      <button name="line" value="mended">Restablecer la línea</button>`
    : `<p>Quorvi y Mercado Libre se cuentan lo que venden.</p><button name="line" value="cut">Cortar la línea</button>`;
  return {
    title: nickname,
    html: `
      <form method="post" class="card padded">${line}</form>
      <h2>Ventas</h2>
      ${purchases.length > 0 ? `<ul class="card">${purchases.join("")}</ul>` : "<p>Todavía no hay ventas.</p>"}
      <h2>Publicar</h2>
      <form method="post" class="card padded">
        <label>Título <input name="title" maxlength="${LONGEST_TITLE}" required></label>
        <label>Precio <input name="price" type="number" min="1" required></label>
        <label>Variantes, separadas por comas <input name="variations" placeholder="S, M, L"></label>
        <button class="main-action">Publicar</button>
      </form>
      <h2>Publicaciones</h2>
      <ul class="card">${listings.join("")}</ul>`,
  };
}

/**
 * The amount is for all units: 2 at 15000 show as 30.000. Only an unpaid purchase gets the button,
 * whose value carries its id to `act`.
 */
function writePurchase({ id, title, quantity, price, buyerName, isPaidOut }: Purchase): string {
  const pay = `<form method="post"><button name="pay" value="${id}">Pagar al vendedor</button></form>`;
  return `<li><span>${quantity} × ${escapeHtml(title)}<br>
    <span class="muted">${id} · ${buyerName} · ${formatPesos(price * quantity)}</span></span>
    ${isPaidOut ? "<span>Pagada</span>" : pay}</li>`;
}
