/*
 * Checks which products `listWantedProducts` returns and in which order, for searches, sort orders
 * and filters over one small catalog. The products are chosen so that the search word occurs in a
 * name, in a description or next to an attribute, and two of them share a price to show how ties
 * are ordered.
 */
import { expect, test } from "vitest";
import { createProducts } from "../testing/products";
import { listWantedProducts, NO_FILTERS } from "./editorialResults";

/**
 * Every product gets this same offer. If prices were compared with it, all would tie at 1 and the
 * expected orders and price limits would fail.
 */
const offer = { price: 1, regularPrice: 2, savings: 1, percentage: 50, badge: "Oferta -50%" };

const products = createProducts(
  { name: "Taza", price: 20_000, descriptionHtml: "<p>De <strong>barro</strong> negro</p>" },
  { name: "Ánfora de barro", price: 5_000, stock: 0 },
  { name: "Barro para modelar", price: 20_000, attributes: [{ id: "c", name: "Color", value: "Rojo" }] },
  { name: "Zócalo", price: 8_000, stock: 0, madeToOrder: true },
).map((product) => ({ ...product, promotionPresentation: offer }));

// Taza and Barro para modelar both cost 20,000 and keep the catalog's order in both price
// directions, even after a search that ranks them the other way round. The limits are inclusive:
// 8000 keeps the product at 8,000, while 5000.5 drops the one at 5,000.
test.each([
  { wishes: {}, names: ["Taza", "Ánfora de barro", "Barro para modelar", "Zócalo"] },
  { wishes: { search: "barro" }, names: ["Barro para modelar", "Ánfora de barro", "Taza"] },
  { wishes: { search: "barro rojo" }, names: ["Barro para modelar"] },
  { wishes: { search: "barros rojos" }, names: ["Barro para modelar"] },
  { wishes: { search: "modelares" }, names: ["Barro para modelar"] },
  { wishes: { search: "strong" }, names: [] },
  { wishes: { search: "barro", sort: "price-desc" }, names: ["Taza", "Barro para modelar", "Ánfora de barro"] },
  { wishes: { sort: "price-asc" }, names: ["Ánfora de barro", "Zócalo", "Taza", "Barro para modelar"] },
  { wishes: { sort: "name-asc" }, names: ["Ánfora de barro", "Barro para modelar", "Taza", "Zócalo"] },
  { wishes: { availability: "available" }, names: ["Taza", "Barro para modelar", "Zócalo"] },
  { wishes: { availability: "made-to-order" }, names: ["Zócalo"] },
  { wishes: { availability: "sold-out" }, names: ["Ánfora de barro"] },
  // The filter uses the price without an offer.
  { wishes: { minimumPrice: "5000.5", maximumPrice: "8000" }, names: ["Zócalo"] },
  { wishes: { minimumPrice: "9000", maximumPrice: "8000" }, names: [] },
] as const)("$wishes gives $names", ({ wishes, names }) => {
  // The wishes come last, so that each case replaces only the defaults it names.
  const wanted = listWantedProducts(products, { ...NO_FILTERS, search: "", sort: "featured", ...wishes });
  expect(wanted.map(({ name }) => name)).toEqual(names);
});
