// @vitest-environment jsdom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { describeCustomerForm, emptyCustomerFormValues } from "./customerFormValues";
import { listFormProducts } from "./formCatalogProducts";
import { changeFormProductQuantity, keepOfferedProducts, normalizeSubmittedFormProducts } from "./formProducts";
import { getPublicClientAccessKey, getPublicClientKey, readSavedBuyer } from "./savedBuyer";
import { submitPublicCustomerForm } from "./submitCustomerForm";
import { useCustomerFormDraft } from "./useCustomerFormDraft";

const { getCustomerForm, submitCustomerForm } = vi.hoisted(() => ({
  getCustomerForm: vi.fn(),
  submitCustomerForm: vi.fn(async () => ({})),
}));
vi.mock("../../core/backend/buyersClient", () => ({ buyersClient: { getCustomerForm, submitCustomerForm } }));

const show = prepareTestPage();

const sizes = { id: "custom-talla", type: "single", state: "required", options: ["S", "L"] };
const faro = { id: "faro", publicCustomerFormConfig: { fields: [sizes] } };
let draft: ReturnType<typeof useCustomerFormDraft> | undefined;
function Form({ useDraft = useCustomerFormDraft }) {
  draft = useDraft(faro);
  return null;
}

function OrderForm() {
  draft = useCustomerFormDraft({ id: "fogon" }, "Calle 70 # 10-15");
  return null;
}

test("answers of an earlier visit come late, never into what somebody has typed meanwhile, and only as far as they are offered", async () => {
  localStorage.setItem(getPublicClientKey("faro"), "f1");
  localStorage.setItem(getPublicClientAccessKey("faro"), "secret");
  let answer = (_reply: object) => {};
  getCustomerForm.mockReturnValue(
    new Promise<object>((resolve) => {
      answer = resolve;
    }),
  );
  show(<Form />);
  act(() => draft?.changeField("address", "Calle 9"));
  const earlier = { catalogId: "faro", name: "Ana", address: "Calle 1", selectedProducts: [{ productId: "pan" }] };
  const answers = [{ id: "custom-talla", value: "M" }];
  await act(async () => answer({ form: { ...earlier, answers } }));
  expect(getCustomerForm).toHaveBeenCalledExactlyOnceWith({ formId: "f1", accessToken: "secret" });
  expect(draft?.values).toMatchObject({ name: "Ana", address: "Calle 9", "custom-talla": "" });
  expect(draft?.selectedProducts).toEqual([{ productId: "pan", variantId: "", quantity: 1 }]);
});

test("buyers needn't fill in the form again when the store gets another name, and stay the same customer", async () => {
  localStorage.setItem(getPublicClientKey("sol-ana_sol"), "f1");
  localStorage.setItem(getPublicClientAccessKey("sol-ana_sol"), "secret");
  getCustomerForm.mockResolvedValue({ form: { catalogId: "sol-ana_sol", name: "Ana" } });
  expect(await readSavedBuyer("luna-ana_sol")).toMatchObject({ id: "f1", name: "Ana" });
  expect(await readSavedBuyer("sol-ana_luna")).toBeNull();
  await submitPublicCustomerForm({ catalog: { id: "luna-ana_sol" }, values: emptyCustomerFormValues });
  expect(submitCustomerForm).toHaveBeenCalledWith(
    expect.objectContaining({ previousFormId: "f1", accessToken: "secret" }),
  );
});

test("where the order goes stands in the form already, until the buyer writes something else", () => {
  show(<OrderForm />);
  expect(draft?.values.address).toBe("Calle 70 # 10-15");
  act(() => draft?.changeField("address", ""));
  expect(draft?.values.address).toBe("");
});

test("what somebody has typed is still there once the phone has loaded the page again", async () => {
  await act(async () => show(<Form />));
  act(() => draft?.changeField("name", "Rosa"));
  vi.resetModules();
  const page = await import("./useCustomerFormDraft");
  show(<Form useDraft={page.useCustomerFormDraft} />);
  expect(draft?.values.name).toBe("Rosa");
});

test("a form says what the store asks: numbers of its own keep their decimals, and a choice without options is none", () => {
  const fields = [
    { id: "custom-talla", label: "Talla", type: "number" },
    { id: "custom-color", label: "Color", type: "single", state: "required", options: [" "] },
    { id: "document", state: "hidden" },
  ];
  const values = { ...emptyCustomerFormValues, name: "ana ruiz", phone: "300 12-3", document: "1.020" };
  const form = describeCustomerForm(
    { publicCustomerFormConfig: { fields } },
    { ...values, "custom-talla": "2,5", "custom-color": "Rojo" },
    [{ productId: "pan" }],
  );
  expect(form).toMatchObject({ name: "Ana Ruiz", phone: "300123", document: "1020", selectedProducts: [] });
  expect(form.answers.map(({ id, value }) => `${id} ${value}`)).toEqual([
    "name Ana Ruiz",
    "phone 300123",
    "custom-talla 2,5",
  ]);
});

test("buyers ask for what there is, and no more of it", () => {
  const products = listFormProducts([
    { id: "pan", name: "Pan", stock: 3.7 },
    { id: "torta", name: "Torta", stock: 0, madeToOrder: true },
    { id: "gorra", name: "Gorra", stock: 9, variants: [{ id: "s", name: "S", stock: 0 }] },
    { id: "cerveza", name: "Cerveza", stock: 24, restaurantSoldOut: true },
    { id: "oculto", name: "Oculto", stock: 5, hidden: true },
  ]);
  expect(products.map(({ id, available }) => `${id} ${available}`)).toEqual(["pan 3", "torta 99"]);
  const [bread] = products;
  if (!bread) throw new Error("There is bread.");
  const some = changeFormProductQuantity([], { product: bread, step: 5 });
  expect(some).toEqual([{ productId: "pan", variantId: "", quantity: 3 }]);
  expect(changeFormProductQuantity(some, { product: bread, step: -3 })).toEqual([]);
  const earlier = [
    { productId: "pan", variantId: "", quantity: 8 },
    { productId: "gorra", variantId: "s", quantity: 1 },
  ];
  expect(keepOfferedProducts(earlier, products)).toEqual(some);
  const doubled = [{ productId: "pan", quantity: 60 }, { id: "pan", quantity: "60" }, { quantity: 2 }];
  expect(normalizeSubmittedFormProducts(doubled)).toEqual([{ productId: "pan", variantId: "", quantity: 99 }]);
});
