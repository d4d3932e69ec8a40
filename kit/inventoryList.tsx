import { useState } from "react";
import type { InventoryProduct } from "../src/goods/model/productRecord";
import { InventoryProductList } from "../src/inventory/screen/list/InventoryProductList";
import { buildVisibleInventoryList } from "../src/inventory/screen/visibleInventory";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../src/ui/controls/QuorviSegmentedControl";
import { QuorviSwitch } from "../src/ui/controls/QuorviToggles";
import { Section } from "./Section";
import { type GoodsChoice, SALES, stockShelves } from "./saleGoods";

const GOODS: { value: GoodsChoice; label: string }[] = [
  { value: "none", label: "Sin productos" },
  { value: "shop", label: "Una tienda" },
  { value: "large", label: "Muchos" },
];

/** Products that the owner's list shows in a special way, besides those of the sale. */
const OWNERS_GOODS: InventoryProduct[] = [
  {
    id: "hidden",
    name: "Chaqueta impermeable de montaña con capucha desmontable y forro térmico para dama",
    categoryName: "Ropa de invierno",
    price: 1_289_900,
    cost: 640_000,
    hiddenCatalogChannels: ["whatsapp", "quorvi", "mercadolibre", "google-merchant"],
    variants: ["XS", "S", "M", "L", "XL", "XXL"].flatMap((size) =>
      ["azul", "roja", "negra"].map((colour, stock) => ({ id: size + colour, name: `${size} ${colour}`, stock })),
    ),
  },
  {
    id: "sold-out",
    name: "Sancocho de gallina",
    categoryName: "Platos fuertes",
    price: 24_000,
    cost: 9_500,
    stock: 12,
    restaurantSoldOut: true,
    hiddenFromCatalog: true,
  },
];

function stockInventory(goods: GoodsChoice): InventoryProduct[] {
  return [...stockShelves(goods), ...(goods === "shop" ? OWNERS_GOODS : [])];
}

export function InventoryList() {
  const [goods, setGoods] = useState<GoodsChoice>("shop");
  const [inventory, setInventory] = useState(() => stockInventory("shop"));
  const [restaurantMode, setRestaurantMode] = useState(false);
  const [canEdit, setCanEdit] = useState(true);
  const [isPortrait, setIsPortrait] = useState(false);
  const [notice, setNotice] = useState("");
  const choice = { searchTerm: "", categoryId: "", sortMode: "created_recent" } as const;
  const items = buildVisibleInventoryList({ ...choice, inventory, sales: SALES });
  const raiseFirstPrice = () => {
    const [{ id, price = 0 } = { id: "" }] = items;
    setInventory(inventory.map((product) => (product.id === id ? { ...product, price: price + 100 } : product)));
  };
  const [actions] = useState(() => {
    const tell = (what: string) => (product: InventoryProduct) => setNotice(`${what}: ${product.name}`);
    return {
      onOpenProduct: tell("Abrir"),
      onViewStock: tell("Ver stock"),
      onOpenStock: tell("Añadir stock"),
      onChangeVisibility: tell("Visibilidad"),
      onShare: tell("Compartir"),
      onDuplicate: tell("Duplicar"),
      onEdit: tell("Editar"),
      onRequestDelete: tell("Eliminar"),
    };
  });
  return (
    <Section title="Lista del inventario">
      <div className="flex flex-wrap items-center gap-4">
        <QuorviSegmentedControl
          aria-label="Inventario"
          value={goods}
          onChange={(choice) => {
            setGoods(choice);
            setInventory(stockInventory(choice));
          }}
          options={GOODS}
        />
        <QuorviSecondaryButton onClick={raiseFirstPrice}>Encarecer el primero</QuorviSecondaryButton>
        <QuorviSwitch
          label="Menú"
          checked={restaurantMode}
          onChange={({ target }) => setRestaurantMode(target.checked)}
        />
        <QuorviSwitch label="Edita" checked={canEdit} onChange={({ target }) => setCanEdit(target.checked)} />
        <QuorviSwitch
          label="Fotos verticales"
          checked={isPortrait}
          onChange={({ target }) => setIsPortrait(target.checked)}
        />
      </div>
      <div className="-mx-4 flex h-[40rem] flex-col border-line border-y">
        <InventoryProductList
          {...actions}
          items={goods === "shop" ? [...items, ...inventory.filter(({ componentGroup }) => componentGroup)] : items}
          allInventoryItems={inventory}
          choice={goods}
          productsOnDevice="whole"
          duplicatingProductId="cafe"
          restaurantMode={restaurantMode}
          canEdit={canEdit}
          photoAspectRatio={isPortrait ? "3:4" : "1:1"}
        />
      </div>
      <output aria-label="Aviso del inventario" className="text-muted">
        {notice}
      </output>
    </Section>
  );
}
