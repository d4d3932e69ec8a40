import { expect, test } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { normalizeCatalogWholesaleSettings } from "../../goods/model/wholesaleSettings";
import { blankProductForm, type ProductForm } from "./productForm";
import { findSaveProblem } from "./saveChecks";

const bread: InventoryProduct = { id: "bread", name: "Pan", variants: [{ id: "big", name: "Grande", barcode: "77" }] };
const bags: InventoryProduct = { id: "bags", name: "Bolsas", inventoryItemType: "component_group" };

const shop = {
  restaurantMode: false,
  canEdit: true,
  madeToOrderSalesEnabled: true,
  wholesaleSalesEnabled: true,
  wholesaleSettings: normalizeCatalogWholesaleSettings({}),
  inventory: [bread, bags],
  catalogCategories: [],
  suppliers: [],
};

interface Case {
  form: Partial<ProductForm>;
  store?: Partial<typeof shop>;
  message?: string;
}

const cut = { name: "S", hasDifferentCost: true, cost: 1, price: 0 };
const restaurant = { restaurantMode: true };

const cases: Case[] = [
  { form: { name: "Té" } },
  { form: { name: " " }, store: { canEdit: false }, message: "Escribe un nombre antes de guardar." },
  { form: {}, store: { canEdit: false }, message: "Tu perfil no puede editar inventario." },
  { form: { name: "PAN " }, message: "Ya existe un producto con este nombre" },
  { form: { name: "bolsas" }, message: "Ya existe un grupo de componentes con este nombre" },
  { form: { name: "pan" }, store: restaurant, message: "Ya existe un plato, bebida o insumo con este nombre" },
  {
    form: { shippingPackageEnabled: true, shippingWeightKg: "1" },
    message: "Completa peso, largo, ancho y alto para usar medidas de envio en este producto.",
  },
  { form: { shippingPackageEnabled: true }, store: restaurant },
  {
    form: { inventoryItemType: "component_group", componentItems: [{ id: "1", name: " " }] },
    message: "Agrega al menos un componente al grupo.",
  },
  { form: { componentStockEnabled: true, componentGroupIds: ["bags"] } },
  {
    form: { componentStockEnabled: true, componentGroupIds: ["bags", "bread"] },
    message: "Selecciona grupos de componentes válidos.",
  },
  {
    form: { barcodes: ["1", " 1"].map((code) => ({ code, quantity: 1 })) },
    message: "Hay códigos repetidos en la lista de códigos multiples.",
  },
  { form: { barcode: "1", barcodes: [{ code: "1", quantity: 1 }] } },
  {
    form: { variants: ["S", "M"].map((name) => ({ name, barcode: "1" })) },
    message: "Hay códigos repetidos dentro del mismo producto.",
  },
  {
    form: { variants: [{ name: "S" }, { name: "M", hasDifferentCost: true, price: "" }] },
    message: "Completa el precio de venta de la variable M o desmarca costo diferente.",
  },
  {
    form: {
      addons: [
        { name: "Empaque", price: 0 },
        { name: "Moño", type: "fixed", cost: 0 },
      ],
    },
    message: "Completa el precio de venta para el opcional Moño.",
  },
  { form: { barcode: " 77 " }, message: "Ese código ya existe. Abriendo el producto para editar." },
  {
    form: { variants: [{ name: "S", shippingPackageEnabled: true, shippingWeightKg: 1 }] },
    message: "Completa peso y medidas propias de la variable S.",
  },
  {
    form: { barcodes: [{ code: "1", quantity: 1 }], variants: [{ name: "S" }] },
    message: "Los códigos multiples por producto no se combinan con variables en esta version segura.",
  },
  {
    form: { weightPricingEnabled: true, weightPricingUnit: "lb500" },
    message: "Ingresa un precio de venta por lb.",
  },
  {
    form: { weightPricingEnabled: true, price: "5", variants: [{ name: "M" }, cut] },
    message: "Ingresa un precio de venta por kg para S.",
  },
  { form: { images: Array(27).fill("photo") }, message: "Quita 2 foto(s): un producto puede tener hasta 25." },
  {
    form: { attributesEnabled: true, attributes: [{ id: "1", name: "Tela", value: "" }] },
    message: "Completa el nombre y el valor de cada atributo, o elimina la fila incompleta.",
  },
  { form: { attributesEnabled: true, attributes: [{ id: "1", name: "", value: " " }] } },
  { form: { wholesaleEnabled: true }, message: "Ingresa un precio mayorista valido para este producto." },
  { form: { wholesaleEnabled: true }, store: { wholesaleSalesEnabled: false } },
  {
    form: { wholesaleEnabled: true },
    store: {
      wholesaleSettings: normalizeCatalogWholesaleSettings({ catalogWholesalePricingMode: "global_discount" }),
    },
  },
];

test.each(cases)("$form gives: $message", ({ form, store, message }) => {
  const save = { form: { ...blankProductForm, name: "Té", ...form }, opened: null, store: { ...shop, ...store } };
  expect(findSaveProblem(save)?.message).toBe(message);
});

test("a product may keep its own name and codes", () => {
  const form = { ...blankProductForm, name: "pan", barcode: "77" };
  expect(findSaveProblem({ form, opened: bread, store: shop })).toBeUndefined();
  expect(findSaveProblem({ form: { ...form, name: "Pan 2" }, opened: null, store: shop })?.codeOwner).toBe(bread);
});
