/*
 * Answers requests for a small made-up shop, with pictures drawn on demand and pages written from
 * constant goods. The first part of the path after the shop's own chooses between a picture, the
 * list, the menu and a product, and the second part names the picture or product. Each page shows
 * its content twice, as HTML for people and as JSON-LD for programs, and both come from the same
 * data. Nothing is kept between requests.
 */
import { ServiceError } from "../../errors";
import type { Service } from "../../exchange";
import { drawPicture } from "./drawPicture";
import { type ShopProduct, shopColors, shopMenu, shopProducts } from "./shopGoods";

/**
 * The web page of another shop, to try the import of products with. It has a list on several pages, a page for each
 * product, and a menu. Like most shops, it describes its products with the words of schema.org.
 */
export const SAMPLE_SHOP_PATH = "/sample-shop/";

const PRODUCTS_ON_PAGE = 24;
const SHOP_NAME = "Papelería El Lápiz";

export const sampleShop: Service = {
  async handle({ path, url, response }) {
    // `/sample-shop/producto/x` gives "producto" and "x". The bare shop path gives two empty
    // texts, which lead to the list.
    const [folder = "", name = ""] = path.slice(SAMPLE_SHOP_PATH.length).split("/");
    // Names are compared in their encoded form, as `picturePath` writes them: "café" is found as
    // `caf%C3%A9.png`.
    const color = Object.entries(shopColors).find(
      ([colorName]) => `${encodeURIComponent(colorName)}.png` === name,
    )?.[1];
    // A picture of an unknown colour goes on to `writePage`, which has no such folder, and so ends
    // as NOT_FOUND.
    if (folder === "fotos" && color) {
      response.writeHead(200, { "Content-Type": "image/png" }).end(drawPicture(color));
      return;
    }
    const page = writePage(folder, name, Number(url.searchParams.get("page") ?? 1));
    if (!page) throw new ServiceError("NOT_FOUND", `The sample shop has no page ${path}.`);
    response.writeHead(200, { "Content-Type": "text/html; charset=utf-8" }).end(page);
  },
};

function writePage(folder: string, name: string, pageNumber: number): string | undefined {
  if (folder === "") return writeList(pageNumber);
  if (folder === "menu") return writeMenu();
  const product = folder === "producto" ? shopProducts.find(({ slug }) => slug === name) : undefined;
  return product && writeProduct(product);
}

const productPath = ({ slug }: ShopProduct) => `${SAMPLE_SHOP_PATH}producto/${slug}`;
const picturePath = ({ colorName }: ShopProduct) => `${SAMPLE_SHOP_PATH}fotos/${encodeURIComponent(colorName)}.png`;
const offer = (price: number) => ({ "@type": "Offer", price, priceCurrency: "COP" });
const formatPrice = (price: number) => `$ ${price.toLocaleString("es-CO")}`;

function writeList(pageNumber: number): string {
  // Pages count from 1. Page 2 starts at index 24, and the 134 products fill six pages, the last
  // of which starts at 120 and holds 14.
  const start = (pageNumber - 1) * PRODUCTS_ON_PAGE;
  const products = shopProducts.slice(start, start + PRODUCTS_ON_PAGE);
  const rows = products.map(
    (product) =>
      `<li><a href="${productPath(product)}"><img src="${picturePath(product)}" alt="" width="120">${product.name}</a> ${formatPrice(product.price)}</li>`,
  );
  const hasMore = start + PRODUCTS_ON_PAGE < shopProducts.length;
  const next = hasMore ? `<a rel="next" href="${SAMPLE_SHOP_PATH}?page=${pageNumber + 1}">Más productos</a>` : "";
  const list = {
    "@type": "ItemList",
    itemListElement: products.map((product, index) => {
      // Positions go on across pages, so page 2 begins with 25. An entry has only an address: name
      // and price must be read from the product's own page.
      return { "@type": "ListItem", position: start + index + 1, url: productPath(product) };
    }),
  };
  return writeDocument(SHOP_NAME, list, `<ul>${rows.join("")}</ul>${next}`);
}

function writeProduct(product: ShopProduct): string {
  const { name, category, price, description, barcode, sizes } = product;
  // `JSON.stringify` leaves out undefined values, so a product without a barcode has no `gtin13`
  // at all.
  const shared = { name, category, description, image: picturePath(product), gtin13: barcode };
  // Sizes turn the product into a group whose prices stand only on its variants, as with 69,000
  // and 84,000 for the backpack. Without sizes, the one offer stands on the product itself.
  const variants = sizes?.map((size) => ({ "@type": "Product", size: size.name, offers: offer(size.price) }));
  const described = variants
    ? { "@type": "ProductGroup", ...shared, hasVariant: variants }
    : { "@type": "Product", ...shared, offers: offer(price) };
  // Only the HTML needs `<br>`. The JSON-LD keeps the line breaks of the description.
  const text = description.replaceAll("\n", "<br>");
  const body = `<img src="${picturePath(product)}" alt=""><p>${text}</p><p>${formatPrice(price)}</p>`;
  return writeDocument(name, described, body);
}

function writeMenu(): string {
  const sections = shopMenu.map(({ name, dishes }) => ({
    "@type": "MenuSection",
    name,
    hasMenuItem: dishes.map((dish) => ({
      "@type": "MenuItem",
      name: dish.name,
      description: dish.description,
      offers: offer(dish.price),
      menuAddOn: dish.addons.map((addon) => ({ "@type": "MenuItem", name: addon.name, offers: offer(addon.price) })),
    })),
  }));
  const rows = shopMenu.map(({ name, dishes }) => {
    const items = dishes.map((dish) => `<li>${dish.name} ${formatPrice(dish.price)}<br>${dish.description}</li>`);
    return `<h2>${name}</h2><ul>${items.join("")}</ul>`;
  });
  return writeDocument("Fonda El Lápiz", { "@type": "Menu", hasMenuSection: sections }, rows.join(""));
}

function writeDocument(title: string, described: object, body: string): string {
  const data = JSON.stringify({ "@context": "https://schema.org", ...described });
  return `<!doctype html><html lang="es"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${title}</title><script type="application/ld+json">${data}</script></head><body><h1>${title}</h1>${body}</body></html>`;
}
