/*
 * Feeds small pages, written as strings, through readPage and checks what is made of them. Most
 * tests go on to readProducts and compare names, prices, variants and extras, with the data given
 * as JSON-LD, as microdata or as meta tags. The last ones leave products aside and check the
 * visible text, the link to the next page and the links to products' pages. The page's address
 * matters throughout, since relative links are resolved against it.
 */
import { expect, test } from "vitest";
import { findNextPage, findProductPages } from "./pageLinks";
import { readVisibleText } from "./readHtml";
import { readPage } from "./readPage";
import { readProducts } from "./readProducts";

const ADDRESS = "https://tienda.test/ropa";
const read = (html: string, url = ADDRESS) => readProducts(readPage(html, url));
/**
 * Gives each thing a script element of its own. A "</script>" inside a name would end that element
 * early, so "</" is written as "<\/", which JSON reads as the same text.
 */
const describe = (...things: object[]) =>
  things
    .map((thing) => `<script type="application/ld+json">${JSON.stringify(thing).replaceAll("</", "<\\/")}</script>`)
    .join("");
const offer = (price: unknown, others = {}) => ({ "@type": "Offer", price, priceCurrency: "COP", ...others });

test("a product is read from the data that its page carries, without the tags in it", () => {
  const camisa = {
    "@type": "http://schema.org/Product",
    name: "<script>alert(1)</script>Camisa &amp; <b>corbata</b>",
    description: "<p>De lino.</p><p>Talla &lt; 40</p>",
    image: [{ "@type": "ImageObject", url: "/fotos/1.jpg" }, "javascript:alert(1)", "//cdn.test/2.jpg", "/fotos/1.jpg"],
    url: "/ropa/camisa",
    sku: "C-1",
    gtin13: 7701234567897,
    category: "Ropa",
    offers: [offer("89900.00")],
  };
  const { products } = read(describe({ "@graph": [{ "@type": "WebPage", mainEntity: camisa }] }));
  // Tags are found before entities are decoded, so "&lt;" ends up as a plain "<" and begins no
  // tag. Both "</p>" and the next "<p>" add a line break, hence the empty line in the description.
  // Of four images two remain: one isn't a web address and one is a repetition.
  expect(products).toMatchObject([
    {
      name: "Camisa & corbata",
      description: "De lino.\n\nTalla < 40",
      price: 89_900,
      currency: "COP",
      sku: "C-1",
      barcode: "7701234567897",
      category: "Ropa",
      sourceUrl: "https://tienda.test/ropa/camisa",
      images: ["https://tienda.test/fotos/1.jpg", "https://cdn.test/2.jpg"],
      variants: [],
      addons: [],
      confidence: "high",
      requiresReview: false,
    },
  ]);
});

// A dot before three digits separates thousands in "$ 12.500", but not in "12500.000", where five
// digits precede it. What can't be a price becomes 0, which stands for an unknown one.
test.each([
  { price: "12500", expected: 12_500 },
  { price: 12_500.5, expected: 12_500.5 },
  { price: "$ 12.500", expected: 12_500 },
  { price: "12500.000", expected: 12_500 },
  { price: "1,299.90", expected: 1_299.9 },
  { price: "-5", expected: 0 },
  { price: "gratis", expected: 0 },
  { price: { "@value": "900" }, expected: 900 },
])("a price of $price is $expected", ({ price, expected }) => {
  const [product] = read(describe({ "@type": "Product", name: "Café", offers: offer(price) })).products;
  expect(product?.price).toBe(expected);
});

// The number is dropped together with its currency. If 300 were kept while the currency falls back
// to COP, 300 Mexican pesos would pass for 300 Colombian ones.
test("a price in a currency that the store can't have is left for a person to say", () => {
  const offers = { "@type": "Offer", price: 300, priceCurrency: "MXN" };
  const [product] = read(describe({ "@type": "Product", name: "Café", offers })).products;
  expect(product).toMatchObject({ price: 0, currency: "COP", requiresReview: true });
});

// In the first case the group has no offer of its own, so its price is the lowest of its variants,
// 80,000. In the second, "Camisa azul" loses the product's name and becomes "azul". Offers count
// as variants only if there are at least two and each is left with a different name.
test.each([
  {
    title: "the things of a group",
    product: {
      "@type": "ProductGroup",
      hasVariant: [
        { name: "Camisa - M", size: "M", sku: "C-M", offers: offer(80_000) },
        { name: "Camisa - L", size: "L", sku: "C-L", offers: offer(95_000) },
      ],
    },
    variants: [
      { type: "Talla", name: "M", price: 80_000, sku: "C-M" },
      { type: "Talla", name: "L", price: 95_000, sku: "C-L" },
    ],
  },
  {
    title: "offers with names of their own",
    product: {
      "@type": "Product",
      offers: [offer(80_000, { name: "Camisa azul" }), offer(95_000, { name: "Camisa roja" })],
    },
    variants: [
      { name: "azul", price: 80_000 },
      { name: "roja", price: 95_000 },
    ],
  },
])("$title are variants", ({ product, variants }) => {
  const [read1] = read(describe({ name: "Camisa", ...product })).products;
  expect(read1).toMatchObject({ name: "Camisa", price: 80_000, variants });
  // Two prices are no conflict when each belongs to a variant.
  expect(read1?.priceConflicts).toBeUndefined();
});

test("where a page names two prices, a person decides", () => {
  const marks = `<div itemscope itemtype="https://schema.org/Product"><h1 itemprop="name">Camisa</h1>
    <div itemprop="offers" itemscope itemtype="https://schema.org/Offer"><meta itemprop="price" content="75000"></div></div>`;
  const { products } = read(describe({ "@type": "Product", name: "CAMISA", offers: offer(80_000) }) + marks);
  // The names differ only in case and both things lack an address, so they are one product. The
  // price from JSON-LD stays first, although the other is lower.
  expect(products).toMatchObject([{ price: 80_000, priceConflicts: [80_000, 75_000], requiresReview: true }]);
  const range = { "@type": "AggregateOffer", lowPrice: 10, highPrice: 20, priceCurrency: "USD" };
  // A range without a list of offers stands for its two ends. With no variants to explain them,
  // the lower is the price and both are shown as conflicting.
  expect(read(describe({ "@type": "Product", name: "Gorra", offers: range })).products).toMatchObject([
    { price: 10, currency: "USD", priceConflicts: [10, 20] },
  ]);
});

test("products are read from marks in the text, also where nothing is closed", () => {
  // The "li" is left open, so the second product begins inside the first. It has no itemprop and
  // therefore stands on its own instead of becoming a property of the first. The image's `src` is
  // only a placeholder, and `data-src` has to win.
  const item = (name: string, price: string) =>
    `<li itemscope itemtype="http://schema.org/Product"><a itemprop="url" href="/p/${name}"><span itemprop="name">${name}</span></a>
     <img itemprop="image" src="data:," data-src="/${name}.jpg"><span itemprop="offers" itemscope><b itemprop="price">${price}</b></span>`;
  expect(read(`<ul>${item("Mesa", "$ 250.000")}${item("Silla", "$ 90.000")}</ul>`).products).toMatchObject([
    { name: "Mesa", price: 250_000, image: "https://tienda.test/Mesa.jpg", sourceUrl: "https://tienda.test/p/Mesa" },
    { name: "Silla", price: 90_000 },
  ]);
});

test("a menu gives dishes with their section and what can be added", () => {
  const dish = { "@type": "MenuItem", name: "Bandeja", offers: offer(32_000) };
  const addons = [{ name: "Aguacate", offers: offer(4_000) }, { name: "Ají" }];
  const section = { "@type": "MenuSection", name: "Platos", hasMenuItem: { ...dish, menuAddOn: addons } };
  // An extra without an offer still gets the price 0, so only priceConfirmed tells it from one
  // that is free.
  expect(
    read(describe({ "@type": "Restaurant", hasMenu: { "@type": "Menu", hasMenuSection: section } })).products,
  ).toMatchObject([
    {
      name: "Bandeja",
      category: "Platos",
      addons: [
        { name: "Aguacate", price: 4_000, priceConfirmed: true },
        { name: "Ají", price: 0, priceConfirmed: false },
      ],
    },
  ]);
});

test("the way to a page is its product's category, and no product", () => {
  const crumb = (name: string) => ({ "@type": "ListItem", name, item: `https://tienda.test/${name}` });
  const trail = { "@type": "BreadcrumbList", itemListElement: ["Inicio", "Ropa", "Camisa"].map(crumb) };
  const { products, pageUrls } = read(describe(trail, { "@type": "Product", name: "Camisa", offers: offer(1) }));
  // The last step of the trail is the product itself and is left out.
  expect(products).toMatchObject([{ category: "Inicio > Ropa" }]);
  // The steps are list items with addresses, just like the entries of a product list, but they
  // must not be read as products' pages.
  expect(pageUrls).toEqual([]);
});

test("a page without such data is read from what it says where it is shared", () => {
  const shared = '<meta property="og:title" content="Camisa"><meta property="product:price:amount" content="80000">';
  expect(read(shared).products).toMatchObject([
    { name: "Camisa", price: 80_000, confidence: "medium", requiresReview: true },
  ]);
  // A title alone makes no product, since articles have one too. It takes a price.
  expect(read('<meta property="og:title" content="Blog">').products).toEqual([]);
});

// Each case puts something harmful before a good product, which is found only if reading gets past
// it in time. `finds` is false where an open tag or comment hides the rest of the page. In the
// case with several names, each level hangs under both "a" and "b", so 100 levels have 2^99 paths
// to the innermost thing, too many to follow one by one.
test.each([
  { title: "broken data beside good one", html: `<script type="application/ld+json">{"@type":</script>`, finds: true },
  {
    title: "a line break inside of a text",
    html: `<script type="application/ld+json">{"a":"1\n2"}</script>`,
    finds: true,
  },
  { title: "a mark that never ends", html: "<a href='", finds: false },
  { title: "a comment that never ends", html: "<!-- ", finds: false },
  { title: "a hundred thousand open elements", html: "<b>".repeat(100_000), finds: true },
  {
    title: "a hundred thousand ends without a beginning",
    html: `${"<i>".repeat(300)}${"</b>".repeat(100_000)}`,
    finds: true,
  },
  {
    title: "a tag of a hundred thousand attributes",
    html: `<a ${Array.from({ length: 100_000 }, (_, i) => `a${i}`).join(" ")}>`,
    finds: true,
  },
  {
    title: "data a hundred thousand levels deep",
    html: `<script type="application/ld+json">${"[".repeat(1e5)}${"]".repeat(1e5)}</script>`,
    finds: true,
  },
  {
    title: "things in things, each under several names",
    html:
      '<p itemscope itemprop="a b">'.repeat(100) +
      "</p>".repeat(100) +
      '<div itemscope itemtype="Product"><b itemprop="name">Camisa</b>' +
      '<p itemscope itemtype="AggregateOffer" itemprop="offers offers">'.repeat(100),
    finds: true,
  },
  {
    title: "a type that is no text",
    html: '<script type="application/ld+json">{"@type":{"toString":1},"name":{"valueOf":1}}</script>',
    finds: true,
  },
  {
    title: "names that objects have already",
    html: '<div itemscope itemtype="Product"><b itemprop="__proto__ constructor">x</b></div>',
    finds: true,
  },
])("$title stops nobody", ({ html, finds }) => {
  const { products } = read(html + describe({ "@type": "Product", name: "Camisa", offers: offer(1) }));
  // One of the cases has a "Camisa" in its marks as well, which must merge with the good one
  // instead of appearing twice.
  expect(products.map(({ name }) => name)).toEqual(finds ? ["Camisa"] : []);
});

test("texts are read as a person sees them, and addresses as a browser follows them", () => {
  expect(readVisibleText("Cr&egrave;me br&ucirc;l&eacute;e<br>5 < 6 &#38; &#x1F600; &nada; D&#146;Leche &copy")).toBe(
    "Crème brûlée\n5 < 6 & 😀 &nada; D’Leche ©",
  );
  // In an attribute, "&copy" before "=" is part of the address, while the same letters in the text
  // above become ©.
  const [link] = readPage('<a href="?lang=es&copy=2&amp;page=3">3</a>', ADDRESS).links;
  expect(link?.url).toBe(`${ADDRESS}?lang=es&copy=2&page=3`);
});

// The next page is the one numbered one higher, not the last one, and the rest of its address must
// match. A link marked "next" needs no number, but it may not lead to another site.
test.each([
  { url: "/ropa", links: '<a href="/ropa?page=2">2</a><a href="/ropa?page=9">»</a>', next: "/ropa?page=2" },
  { url: "/ropa?page=2", links: '<a href="?page=1">1</a><a href="?page=3">3</a>', next: "/ropa?page=3" },
  { url: "/ropa/page/2/", links: '<a href="/otra/page/3/">3</a><a href="/ropa/page/3/">3</a>', next: "/ropa/page/3/" },
  { url: "/ropa", links: '<link rel="next" href="/ropa/desde/24">', next: "/ropa/desde/24" },
  { url: "/ropa", links: '<a rel="next" href="https://otra.test/ropa?page=2">2</a>', next: "" },
  { url: "/ropa?page=3", links: '<a href="/ropa?page=2">2</a>', next: "" },
])("after $url comes '$next'", ({ url, links, next }) => {
  const page = readPage(links, `https://tienda.test${url}`);
  // An empty `next` stays empty here instead of turning into the address of the site.
  expect(findNextPage(page)).toBe(next && `https://tienda.test${next}`);
});

test("a list that is only made of links leads to its products' pages", () => {
  const links = [
    "/producto/mesa?color=1",
    "/producto/mesa#fotos",
    "/contacto",
    "https://otra.test/producto/x",
    "https://www.tienda.test/products/silla",
  ];
  const page = readPage(links.map((link) => `<a href="${link}">x</a>`).join(""), ADDRESS);
  expect(findProductPages(page)).toEqual([
    "https://tienda.test/producto/mesa",
    "https://www.tienda.test/products/silla",
  ]);
});
