/*
 * Checks the dialog for charges that aren't among the products by rendering it with a real sale
 * store and filling in its fields. The sale opens with the dialog already chosen and a coffee in
 * the cart. Accepted entries are read from the store, refused ones from the collected notices.
 */
import { expect, test } from "vitest";
import type { CartLine } from "../../../sales/records/cartLine";
import { click, find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { SaleDialogs } from "../../SaleDialogs";
import { createPosSaleStore } from "../../sale/posSaleState";
import type { PosSettings } from "../../sale/posShell";
import { PosSaleProvider } from "../../state/PosSaleProvider";
import { createTestShell } from "../../testing/posShell";

const show = prepareTestPage();
const coffee: CartLine = { id: "coffee", name: "Café", price: 9_000, cost: 0, quantity: 1 };

/**
 * The profile is a master's, which may add manual items; a test can pass settings that take this
 * away. The discount of 10 is there to be ended by a new line.
 */
function openDialog(settings: Partial<PosSettings> = {}) {
  const notices: string[] = [];
  const sale = createPosSaleStore({ cart: [coffee], dialog: "manual-item", discountPercent: 10 });
  const shell = createTestShell({
    settings: { selectedProfile: { id: "ana", storeId: "store", name: "Ana", role: "master" }, ...settings },
    actions: { showNotification: (text) => notices.push(text) },
  });
  show(
    <PosSaleProvider sale={sale} shell={shell}>
      <SaleDialogs />
    </PosSaleProvider>,
  );
  const add = ({ name = "", cost = "", price = "" }) => {
    // The fields are found by their order on the page: name, cost, price. Moving them in the
    // dialog would put the values in the wrong places here.
    const [nameField, costField, priceField] = document.querySelectorAll("input");
    if (nameField && costField && priceField) {
      insert(nameField, name);
      insert(costField, cost);
      insert(priceField, price);
    }
    click(findButton("Agregar al carrito"));
  };
  return { sale, notices, add };
}

test("a typed charge joins the cart after the products, below its cost too, and ends an agreed discount", () => {
  const { sale, add } = openDialog();
  click(find("#manual-cart-item-made-to-order"));
  // Selling at 5,000 what costs 20,000 is accepted, unlike a price edit on a product's line. The
  // name is stored with capitals.
  add({ name: "servicio de empaque", cost: "20000", price: "5000" });
  expect(sale.getState()).toMatchObject({
    dialog: null,
    discountPercent: 0,
    cart: [coffee, { name: "Servicio De Empaque", price: 5_000, cost: 20_000, productId: "", madeToOrder: true }],
  });
  // The key has a random part, so only its shape is compared.
  expect(sale.getState().cart[1]?.cartKey).toMatch(/^manual-cart-\w{9}::manual$/);
});

test("the article whose code was refused last isn't missing once it is typed", () => {
  const { sale, add } = openDialog();
  // Both were refused before; wax is the later one and bears the name that is typed below, so salt
  // has to remain.
  const [salt, wax] = ["Sal", "Cera"].map((name) => ({ productId: name, name, unitsBefore: 0, readAt: 0 }));
  if (salt && wax) sale.setState({ refusedArticles: [salt, wax] });
  add({ name: "Cera", price: "8000" });
  expect(sale.getState().refusedArticles).toEqual([salt]);
});

// The first two cases lack a name, which is just a space, and a price, where a cost alone isn't
// enough. The third is complete but in seller mode, which is refused even with a master's profile.
test.each([
  { typed: { name: " ", price: "5000" }, reason: "Ingresa el nombre del item manual." },
  { typed: { name: "Envoltura", cost: "150" }, reason: "Ingresa el valor total de venta." },
  {
    typed: { name: "Envoltura", price: "5000" },
    settings: { sellerMode: true },
    reason: "Solo administradores pueden crear registros manuales.",
  },
])("$reason", ({ typed, settings, reason }) => {
  const { sale, notices, add } = openDialog(settings);
  add(typed);
  // Exactly one notice appears, and the dialog stays open with the cart as it was, so the entry
  // can be corrected.
  expect(notices).toEqual([reason]);
  expect(sale.getState()).toMatchObject({ dialog: "manual-item", cart: [coffee] });
});
