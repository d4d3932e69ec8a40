import { type SampleProduct, shopGoods } from "../../samples/catalog";
import { disc, drawPicture, fill, line, shade } from "../../samples/drawing";
import { toSampleId } from "../../samples/sampleId";

/** What a seller on the marketplace offers, as its page shows it. */
export interface OfferedGoods extends OfferedPlace {
  title: string;
  price: number;
  /** Sizes or flavours that share one page. Empty for goods that have a page of their own. */
  variations: OfferedPlace[];
  status: "active" | "paused" | "under_review" | "closed";
  /** Units in the marketplace's own warehouse. */
  full: number;
}

interface OfferedPlace {
  name: string;
  sku: string;
  /** The name of the picture. */
  picture: string;
}

const CLOTHES_GROUND = "#e7ebef";

const drawShirt = (color: string) =>
  fill(color, "M34 24l-20 10 7 15 9-4v36h36V45l9 4 7-15-20-10c-4 7-24 7-28 0z") +
  shade("M62 24l20 10-7 15-9-4v36H52c10-18 12-38 10-57z") +
  line("#ffffff", 2.4, "M40 30l8 10 8-10M48 40v10");

const apron =
  line("#7a2c20", 3, "M37 34c-2-20 24-20 22 0M31 52l-13 6M65 52l13 6") +
  fill("#a8402f", "M36 32h24v12l10 8v28q0 2-2 2H28q-2 0-2-2V52l10-8z") +
  shade("M60 44l10 8v28q0 2-2 2H56c6-12 7-26 4-38z") +
  line("#f6e6d8", 2.4, "M38 60h20v10H38z");

const flask =
  fill("#3f7fb5", "M35 34h26v44q0 4-4 4H39q-4 0-4-4z") +
  shade("M53 34h8v44q0 4-4 4h-6c4-14 4-32 2-48z") +
  fill("#3f4a57", "M38 18h20v14H38z") +
  disc("#ffffff", 48, 56, 6);

/** Clothes and other goods that the shop doesn't have in its inventory yet. */
const clothes: (SampleProduct & { drawing: string })[] = [
  {
    name: "Camiseta Polo",
    price: 42_000,
    drawing: drawShirt("#0f766e"),
    variants: ["M", "S", "L"].map((name) => ({ name, stock: 0 })),
  },
  { name: "Delantal de cocina", price: 31_000, drawing: apron },
  { name: "Termo 500 ml", price: 38_500, drawing: flask },
];

const CATEGORIES = ["Hogar", "Bebidas", "Despensa", "Dulces y pasabocas", "Cuidado personal"];
/** Products whose flavours have a page each. */
const PUBLISHED_ONE_BY_ONE = ["Gaseosa 1,5 L"];
const FULL_UNITS: Record<string, number> = { "Pilas AA x 2": 6 };

const PACK_UNITS = 6;
const LISTING_COUNT = 65;
/** The states of the last listings, since not everything that was ever published is still for sale. */
const PACK_STATES = [
  "paused",
  "paused",
  "paused",
  "paused",
  "under_review",
  "under_review",
  "closed",
  "closed",
] as const;

/** Everything that the seller has published, and the pictures by their names. */
export const { offeredGoods, pictures } = publishGoods();

function publishGoods(): { offeredGoods: OfferedGoods[]; pictures: ReadonlyMap<string, string> } {
  const pictures = new Map<string, string>();
  const addPicture = (name: string, drawing = "", ground: string) => {
    const picture = toSampleId(name);
    if (drawing) pictures.set(picture, drawPicture(drawing, ground));
    return drawing ? picture : "";
  };
  const publish = (product: SampleProduct, ground: string): OfferedGoods[] => {
    const { name: title, price = 0, barcode: sku = "", drawing, variants = [] } = product;
    const picture = addPicture(title, drawing, ground);
    const variations = variants.map((variant) => ({
      name: variant.name,
      sku: variant.barcode ?? "",
      picture: addPicture(`${title} ${variant.name}`, variant.drawing, ground) || picture,
    }));
    const goods = { title, name: "", sku, picture, price, full: FULL_UNITS[title] ?? 0, status: "active" as const };
    if (!PUBLISHED_ONE_BY_ONE.includes(title)) return [{ ...goods, variations }];
    return variations.map((each) => ({ ...goods, ...each, name: "", title: `${title} ${each.name}`, variations: [] }));
  };
  const shelves = CATEGORIES.flatMap((name) => shopGoods.categories.filter((category) => category.name === name));
  const single = [
    ...clothes.flatMap((product) => publish(product, CLOTHES_GROUND)),
    ...shelves.flatMap(({ products, ground }) => products.flatMap((product) => publish(product, ground))),
  ];
  const packed = single.filter(({ variations, sku }) => variations.length === 0 && sku);
  const packs = packed.slice(0, LISTING_COUNT - single.length).map((goods, position, { length }): OfferedGoods => {
    const status = PACK_STATES[position - length + PACK_STATES.length] ?? "active";
    const title = `${goods.title}, paquete de ${PACK_UNITS}`;
    return { ...goods, title, price: goods.price * PACK_UNITS, sku: "", full: 0, status };
  });
  return { offeredGoods: [...single, ...packs], pictures };
}
