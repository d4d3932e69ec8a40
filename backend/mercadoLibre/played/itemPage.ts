/*
 * Draws a listing's page and handles the purchase form on it. Both paths end in describeItem: a
 * visit calls it directly, while a post first tries buyListing and then draws the page again with
 * a notice on top. For an id without a listing, describeItem throws NOT_FOUND.
 */
import type { RowReader } from "../../draft";
import { ServiceError } from "../../errors";
import { escapeHtml } from "../../pages";
import { countListing, countPlace } from "../listings";
import { findListing } from "./listings";
import { type MarketplacePage, type PageAnswer, readRefusal } from "./pageAnswers";
import { formatPesos, statusLabels, writeNotice, writePicture } from "./pageLayout";
import { getSellerPath } from "./paths";
import { buyListing } from "./purchases";

/** The page of a listing, where buyers see and buy it. */
export const itemPage: MarketplacePage = {
  show: (reader, { id }) => describeItem(reader, id),

  act(draft, { id, form }) {
    // Number turns a missing field into 0 and other text into NaN, and both go on to buyListing as
    // they are.
    const quantity = Number(form.get("quantity"));
    const refusal = readRefusal(() =>
      buyListing(draft, { itemId: id, variationId: form.get("variation") ?? "", quantity }),
    );
    const notice = refusal ? writeNotice(refusal) : writeNotice("Compra hecha. Quorvi la recibe enseguida.", "good");
    // The listing is read again from the draft that buyListing was given, not from an earlier
    // copy. After a refusal newsOf still names the seller.
    return { ...describeItem(draft, id, notice), newsOf: findListing(draft, id)?.sellerId };
  },
};

function describeItem(reader: RowReader, id: string, notice = ""): PageAnswer {
  const listing = findListing(reader, id);
  if (!listing) throw new ServiceError("NOT_FOUND", "The marketplace has no such listing.");
  const { title, price, places, hasVariations, status, sellerId } = listing;
  const options = places.map(
    (place) => `<option value="${place.variationId}">${escapeHtml(place.name)} (${countPlace(place)})</option>`,
  );
  // Without variations the form lacks this field, so act passes "", which is the variationId that
  // publishListing gives a single place.
  const choice = hasVariations ? `<label>Variante <select name="variation">${options.join("")}</select></label>` : "";
  const form = `
    <form method="post">
      ${choice}
      <label>Cantidad <input name="quantity" type="number" min="1" value="1" required></label>
      <button class="main-action">Comprar</button>
    </form>`;
  const stock = countListing(listing);
  return {
    title,
    html: `
      ${notice}
      <section class="card padded">
        ${writePicture(listing, 160)}
        <p class="price">${formatPesos(price)}</p>
        <p>${id} · ${statusLabels[status]} · ${stock === 1 ? "1 disponible" : `${stock} disponibles`}</p>
        ${status === "active" && stock > 0 ? form : "<p>No está a la venta.</p>"}
      </section>
      <p><a href="${getSellerPath(sellerId)}">Ver la cuenta del vendedor</a></p>`,
  };
}
