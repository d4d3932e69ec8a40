import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { readCatalogDocuments, readCatalogFiles, readFileDescriptions } from "../../../backend/testing/publicCatalogs";
import { openPublishingShop } from "./testing/openPublishingShop";

const { backend, openStore, visit, getNotice } = await openPublishingShop();
const { readInTurn } = await import("../loading/refreshCollections");
const { publishStoreCatalog } = await import("./catalogPublication");

/** What nobody outside of the shop may read, and where it stands. */
const secrets: { place: string; text: string }[] = [];

function hideText(place: string): string {
  const text = `secreto${secrets.length}x`;
  secrets.push({ place, text });
  return text;
}

/** A discount code, in the letters in which it would be published. */
function hideCode(place: string): string {
  const text = hideText(place).toUpperCase();
  secrets.push({ place, text });
  return text;
}

const hideEmail = (place: string) => `${hideText(place)}@privado.co`;

/** Long enough to stand in no other number. */
function hideNumber(place: string): number {
  const number = 70_000_003 + secrets.length * 1_010_101;
  secrets.push({ place, text: String(number) });
  return number;
}

const hidePhone = (place: string) => `31${hideNumber(place)}`;

const describeCosts = (place: string) => ({
  cost: hideNumber(`${place}.cost`),
  capital: hideNumber(`${place}.capital`),
  profit: hideNumber(`${place}.profit`),
  margin: hideNumber(`${place}.margin`),
  barcode: hideText(`${place}.barcode`),
  barcodes: [{ id: hideText(`${place}.barcodes.id`), code: hideText(`${place}.barcodes`), quantity: 4, active: true }],
  internalQrCode: hideText(`${place}.internalQrCode`),
});

/** Each for a reason of its own. Lists on the store's record still name them. */
const unpublished = [
  { hidden: true },
  { active: false },
  { published: false },
  { hiddenFromCatalog: true },
  { hiddenCatalogChannels: ["quorvi"] },
  { inventoryItemType: "component_group" },
].map((reason) => {
  const [name, id] = ["name", "id"].map((field) => hideText(`unpublished ${field} ${JSON.stringify(reason)}`));
  return {
    ...reason,
    id: id ?? "",
    name: name ?? "",
    description: name ?? "",
    price: hideNumber("unpublished price"),
    stock: 3,
  };
});

const describeShop = () => ({
  email: hideEmail("email"),
  ownerEmail: hideEmail("ownerEmail"),
  ownerName: hideText("ownerName"),
  phone: hidePhone("phone"),
  ownerPhone: hidePhone("ownerPhone"),
  nit: hideText("nit"),
  catalogBankAccounts: [{ bank: "Banco", number: hideText("bank.number"), holder: hideText("bank.holder") }],
  paymentSettings: { accessToken: hideText("payment.token"), privateKey: hideText("payment.key") },
  catalogCheckoutMethods: [{ provider: "wompi", label: "Wompi", basisPoints: 265, secretKey: hideText("method.key") }],
  envios99Password: hideText("carrier.password"),
  profileCredentialHash: hideText("store.pinHash"),
  catalogVerificationAssets: { front: { path: hideText("identity.front") } },
  cashOnDeliveryWalletBalance: hideNumber("wallet"),
  localSync: { modules: { sales: { version: hideText("localSync") } } },
  catalogPaymentsEnabled: true,
  catalogCategories: [{ id: "bebidas", name: "Bebidas", internalNote: hideText("category.note") }],
  catalogProductOrder: unpublished.map(({ id }) => id),
  catalogWhatsapp: "3001234567",
  promotionCampaigns: [
    {
      id: "july",
      name: "Julio",
      type: "fixed_price",
      notes: hideText("campaign.notes"),
      productPrices: [
        ...unpublished.map(({ id }) => ({ productId: id, promotionalPrice: hideNumber("campaign.price") })),
        { productId: "coffee-store1", promotionalPrice: 8_000 },
      ],
    },
    { id: "august", name: hideText("campaign.name"), scope: "products", productIds: unpublished.map(({ id }) => id) },
    { id: "vip", name: "VIP", requiresCode: true, code: hideCode("campaign.code") },
  ],
  premiumStoreConfig: {
    enabled: true,
    published: true,
    noindex: false,
    adminNotes: hideText("online.notes"),
    brand: { ownerEmail: hideEmail("online") },
    builder: {
      notes: hideText("online.builder"),
      blocks: { savedSections: [{ type: "text", label: hideText("online.saved") }] },
      sections: {
        catalog: { type: "catalog", settings: { source: "manual", productIds: unpublished.map(({ id }) => id) } },
        faq: { type: "faq", visible: false, settings: { title: hideText("online.section") } },
        hero: { type: "hero", settings: { title: "Café de Huila" } },
      },
      pages: [{ id: "ofertas", type: "custom", visible: false, title: hideText("online.page") }],
    },
  },
});

const describeProduct = () => ({
  ...describeCosts("product"),
  categoryId: "bebidas",
  description: "Tostado en Huila",
  sku: hideText("sku"),
  code: hideText("code"),
  notes: hideText("notes"),
  primarySupplierId: hideText("supplierId"),
  supplierIds: [hideText("supplierIds")],
  supplierNameSnapshot: hideText("supplierName"),
  stockLots: [
    { id: hideText("lot.id"), quantity: 5, unitCost: hideNumber("lot.unitCost"), importCode: hideText("lot.import") },
  ],
  importSources: [{ importId: hideText("import.id"), unitCost: hideNumber("import.unitCost") }],
  madeToOrderChecklist: [{ id: "t1", text: hideText("checklist"), done: false, order: 0 }],
  variants: [{ id: "molido", name: "Molido", stock: 3, ...describeCosts("variant") }],
  addons: [{ id: "taza", name: "Taza", price: 8_000, ...describeCosts("addon") }],
  componentItems: [{ id: "grano", name: hideText("component"), stock: 9, ...describeCosts("component") }],
  localFirst: { profileId: hideText("localFirst.profile"), clientMutationId: hideText("localFirst.mutation") },
});

test("nothing that belongs to the shop alone can be read in what it publishes", async () => {
  const { store, catalogId, coffeeId, change } = await openStore("ana", { name: "Café Luna", ...describeShop() });
  await change("inventory", coffeeId, describeProduct());
  for (const product of unpublished) await change("inventory", product.id, product);
  const yesterday = new Date(Date.now() - 86_400_000).toISOString();
  await change("sales", "sale", {
    createdAt: yesterday,
    date: yesterday,
    orderNumber: hideText("sale.number"),
    total: hideNumber("sale.total"),
    customerName: hideText("sale.customer"),
    customerPhone: hidePhone("sale.phone"),
    status: "completed",
    items: [{ id: coffeeId, productId: coffeeId, quantity: 2, cost: hideNumber("sale.cost") }],
  });
  await change("customers", "customer", { name: hideText("customer.name"), document: hideText("customer.document") });
  await change("suppliers", "supplier", { name: hideText("supplier.name"), phone: hidePhone("supplier.phone") });
  await change("profiles", "seller", { name: hideText("profile.name"), pinHash: hideText("profile.pinHash") });

  await readInTurn("sales", store.id);
  await publishStoreCatalog();
  expect(getNotice()).toBe("Catalogo actualizado: 1 productos publicados.");
  const { catalog } = await visit(catalogId);
  expect(catalog?.products[0]).toMatchObject({
    name: "Café",
    variants: [{ name: "Molido" }],
    addons: [{ name: "Taza" }],
  });
  expect(catalog?.settings).toMatchObject({
    catalogCheckoutMethods: [{ provider: "wompi" }],
    promotionCampaigns: [{ name: "Julio", productIds: [coffeeId] }, { name: "VIP" }],
  });

  const [files, documents] = await Promise.all([readCatalogFiles(backend), readCatalogDocuments(backend)]);
  expect(Object.keys({ ...files, ...documents }).length).toBeGreaterThan(5);
  const published = [files, documents, readFileDescriptions(backend)].flatMap(Object.entries<unknown>);
  const leaks = published.flatMap(([name, content]) => {
    const written = name + (typeof content === "string" ? content : JSON.stringify(content));
    return secrets.filter(({ text }) => written.includes(text)).map(({ place }) => `${place} in ${name}`);
  });
  expect(leaks).toEqual([]);
});
