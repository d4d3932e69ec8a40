/*
 * Opens the product editor on sample forms, with a reducer for the editor's state and a memoized
 * `store` for what the dialog needs from the shop. Buttons dispatch "open" with a complete form,
 * typing dispatches "change", and the dialog is mounted only while the state says it is open.
 * Saving just closes it, so the sample products stay the same. Wholesale pricing is the exception:
 * it is kept in state and flows back through `store`. Requests to open other products appear as a
 * notice.
 */
import { useCallback, useMemo, useReducer, useState } from "react";
import type { InventoryProduct } from "../src/goods/model/productRecord";
import { normalizeCatalogWholesaleSettings } from "../src/goods/model/wholesaleSettings";
import type { WholesalePricing } from "../src/inventory/editor/dialogs/WholesalePricingSetupDialog";
import { closedEditor, reduceEditor } from "../src/inventory/editor/editorState";
import type { FormStore } from "../src/inventory/editor/form/formStore";
import { ProductEditorDialog } from "../src/inventory/editor/form/ProductEditorDialog";
import { buildProductForm } from "../src/inventory/editor/openEditor";
import { blankProductForm, type ProductForm } from "../src/inventory/editor/productForm";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { QuorviSwitch } from "../src/ui/controls/QuorviToggles";
import { Section } from "./Section";

/**
 * The products and forms below refer to these ids, as in `categoryId: "cafe"`, so changing one
 * here means changing it there too.
 */
const CATEGORIES = [
  { id: "cafe", name: "Café" },
  { id: "panaderia", name: "Panadería" },
];
/**
 * The filled form names this id as its `primarySupplierId`.
 */
const SUPPLIERS = [{ id: "finca", name: "Finca La Esperanza" }];
/**
 * The id "empaques" is also what `createSupplyGroup` dispatches, so that group has to stay in this
 * list. The second product supplies an attribute, a subcategory and two add-ons, one of them of
 * type "custom" and without a price.
 */
const PRODUCTS: InventoryProduct[] = [
  {
    id: "empaques",
    name: "Empaques",
    inventoryItemType: "component_group",
    componentItems: [
      { id: "bolsa", name: "Bolsa Kraft", stock: 120 },
      { id: "cinta", name: "Cinta", stock: 8 },
    ],
  },
  {
    id: "1",
    name: "Café molido",
    categoryId: "cafe",
    subcategoryName: "Molido",
    attributes: [{ id: "origen", name: "Origen", value: "Huila" }],
    addons: [
      { id: "caja", name: "Caja De Regalo", price: 6000, cost: 2500 },
      { id: "tarjeta", name: "Personalizado", type: "custom" },
    ],
  },
];

/** A stored product that is as large as they get. */
const UNIFORM: InventoryProduct = {
  id: "uniforme",
  name: "Uniforme",
  price: 45_000,
  cost: 20_000,
  variants: Array.from({ length: 200 }, (_, place) => ({
    id: `v${place}`,
    type: place % 2 ? "Talla" : "Color",
    name: `${place % 2 ? "Talla" : "Azul"} ${place + 1}`,
    stock: place % 12,
    barcode: `77000000${1000 + place}`,
    ...(place % 5 === 0 && { hasDifferentCost: true, price: 50_000 + place * 100, cost: 24_000 }),
  })),
};

/**
 * Each form lists only the fields that differ from `blankProductForm`, which is spread beneath it
 * on opening. Amounts are strings, as the form's fields hold them. The filled form costs 12000 and
 * sells for 9500, a loss of 2500 per unit, so the editor also has to cope with a price below cost.
 * Among the codes, one has a quantity of 0 and one isn't numeric.
 */
const FORMS: { name: string; form: Partial<ProductForm> }[] = [
  { name: "Nuevo", form: {} },
  {
    name: "Lleno",
    form: {
      name: "Café De Origen 500 G",
      cost: "12000",
      price: "9500",
      stock: "24",
      categoryId: "cafe",
      subcategoryName: "Molido",
      primarySupplierId: "finca",
      barcode: "7702001044160",
      description: "<p>Tueste <strong>medio</strong></p><p>Notas de panela</p>",
      attributesEnabled: true,
      attributes: [{ id: "origen", name: "Origen", value: "Huila" }],
      weightPricingEnabled: true,
      wholesaleEnabled: true,
      wholesalePrice: "8000",
      madeToOrder: true,
      shippingPackageEnabled: true,
      shippingWeightKg: "0.5",
    },
  },
  {
    name: "Con variables",
    form: {
      name: "Camiseta",
      price: "45000",
      variants: [
        { id: "s", name: "S", stock: 4 },
        { id: "m", name: "M", stock: 9 },
      ],
    },
  },
  {
    name: "Con códigos",
    form: {
      name: "Atún En Aceite",
      price: "6900",
      barcodes: [
        { code: "9521004000014", quantity: 19 },
        { code: "9521004000021", quantity: 0 },
        { code: "OFERTA-7", quantity: 3 },
      ],
      internalQrEnabled: true,
      internalQrCode: "QVQR-KIT-P-7K2M9A1B3C",
    },
  },
  {
    name: "Componentes",
    form: {
      inventoryItemType: "component_group",
      name: "Empaques",
      componentItems: [
        { id: "bolsa", name: "Bolsa Kraft", stock: 120 },
        { id: "cinta", name: "Cinta", stock: 8 },
      ],
    },
  },
];

/**
 * Answers true after 800 ms, long enough to see a waiting state. The third argument of
 * `setTimeout` is passed on to `resolve`, which makes it the promise's value. It never rejects, so
 * the dialogs here only meet success.
 */
const answerSoon = () => new Promise<boolean>((resolve) => setTimeout(resolve, 800, true));

export function ProductEditor() {
  // The reducer owns the form as well as whether the dialog is open. The callbacks below only
  // dispatch actions and never edit the form themselves.
  const [editor, dispatch] = useReducer(reduceEditor, closedEditor);
  const [restaurantMode, setRestaurantMode] = useState(false);
  // Undefined until pricing is first saved, so the first settings are what the normalizer makes of
  // no value.
  const [pricing, setPricing] = useState<WholesalePricing>();
  // Holds only the latest message, whether it came from `showNotification` or from a request to
  // open another product.
  const [notice, setNotice] = useState("");
  // Also stands in for saving and for creating from a group: both end by closing the dialog, and
  // no product is added or changed.
  const close = () => dispatch({ type: "close" });
  // Stays the same while somebody types, as in the inventory.
  const change = useCallback((fields: Partial<ProductForm>) => dispatch({ type: "change", fields }), []);
  // Typing changes `editor` but neither dependency, so the dialog gets the same `store` object
  // with each keystroke. A new value that is used in here must join the dependencies, or the
  // dialog would keep reading the old one.
  const store = useMemo<FormStore>(
    () => ({
      storeId: "kit",
      scannerModeSetting: "barcode",
      canEdit: true,
      restaurantMode,
      variableTypes: ["Aroma"],
      saveVariableTypes: answerSoon,
      photoAspectRatio: "1:1",
      catalogCategories: CATEGORIES,
      suppliers: SUPPLIERS,
      inventory: PRODUCTS,
      weightSalesEnabled: true,
      madeToOrderSalesEnabled: true,
      wholesaleSalesEnabled: true,
      wholesaleSettings: normalizeCatalogWholesaleSettings(pricing),
      // The returned promise settles only after the wait and the state update. The new `pricing`
      // then rebuilds `store`, and that is how the dialog sees the chosen settings.
      async saveWholesalePricing(chosen: WholesalePricing) {
        await answerSoon();
        setPricing(chosen);
      },
      showNotification: setNotice,
    }),
    [restaurantMode, pricing],
  );
  return (
    <Section title="Formulario de productos">
      <QuorviSwitch
        label="Restaurante"
        checked={restaurantMode}
        onChange={({ target }) => setRestaurantMode(target.checked)}
      />
      <div className="flex flex-wrap gap-2">
        {FORMS.map(({ name, form }) => (
          <QuorviSecondaryButton
            key={name}
            onClick={() => dispatch({ type: "open", form: { ...blankProductForm, ...form }, opened: null })}
          >
            {name}
          </QuorviSecondaryButton>
        ))}
        <QuorviSecondaryButton
          onClick={() => {
            // A stored product isn't shaped like a form, so it is converted here instead of being
            // spread over the blank form. Every fifth variant has its own price and cost, 40 of
            // the 200. Place 5, for example, becomes "Talla 6" with stock 5, price 50,500 and cost
            // 24,000.
            const form = buildProductForm(UNIFORM, { inventory: PRODUCTS, catalogCategories: CATEGORIES });
            // `opened` carries the stored product that the form was built from. The sample forms
            // pass null because no stored product lies behind them.
            dispatch({ type: "open", form, opened: UNIFORM });
          }}
        >
          200 variables
        </QuorviSecondaryButton>
      </div>
      <output className="text-muted text-small">{notice}</output>
      {editor.isOpen && (
        <ProductEditorDialog
          editor={editor}
          change={change}
          typeComponent={(fields) => dispatch({ type: "typeComponent", fields })}
          save={async () => close()}
          close={close}
          openProduct={({ name }) => setNotice(`Abre ${name}`)}
          askToOpen={({ name }) => setNotice(`Pregunta si abre ${name}`)}
          createCategory={answerSoon}
          createSupplier={answerSoon}
          showRecipe={(isRecipeOpen) => dispatch({ type: "showRecipe", isRecipeOpen })}
          createComponentGroup={() => dispatch({ type: "beginComponentGroup" })}
          createSupplyGroup={async () => dispatch({ type: "takeGroup", groupId: "empaques" })}
          createFromGroup={close}
          store={store}
        />
      )}
    </Section>
  );
}
