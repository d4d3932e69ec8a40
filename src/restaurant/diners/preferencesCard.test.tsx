/*
 * Runs the card, its dialog and the hook together against a mocked cloud client. The first test
 * holds back an answer until another diner is on the page; the second walks through one form from
 * withdrawn consent to a failed and then a successful save. Both judge by what the page shows, the
 * notifications and the requests sent.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage, type TextField } from "../../ui/controls/testing/testPage";
import PreferencesCard from "./RestaurantCustomerPreferencesCard";

/**
 * Vitest moves `vi.mock` above the imports, so the object that its factory uses has to be hoisted
 * as well.
 */
const cloud = vi.hoisted(() => ({ restaurantCustomerProfileGet: vi.fn(), restaurantCustomerProfileSave: vi.fn() }));
vi.mock("../../core/backend/backendClients", () => ({ restaurantClient: cloud }));

const showPage = prepareTestPage();
const showNotification = vi.fn();
const account = { ownerUid: "ana", storeId: "s1", profileId: "till" };
const agreed = { preferenceConsent: { accepted: true }, marketingConsent: { accepted: true, channels: ["push"] } };
/**
 * Ana's favourites aren't among the candidates, so her card has to count them. Luis has no consent
 * stored at all.
 */
const profiles = {
  ana: { ...agreed, revision: 4, allergens: ["maní"], favoriteProductIds: ["old", "older"] },
  luis: { revision: 0 },
};

beforeEach(() => {
  vi.clearAllMocks();
  // Answers by the id in the request, so showing another diner needs no further setup.
  cloud.restaurantCustomerProfileGet.mockImplementation(
    async ({ customerId }: { customerId: keyof typeof profiles }) => ({
      profile: profiles[customerId],
    }),
  );
});

const show = async (id: string, more: object = {}) => {
  const favoriteCandidates = [{ id: "soup", name: "Ajiaco" }];
  const card = { account, favoriteCandidates, showNotification };
  showPage(<PreferencesCard {...card} customer={{ id, name: id, ...more }} />);
  // The empty `act` lets the first read settle and its result render before a test looks at the
  // card.
  await act(async () => {});
};
const readCard = () => find("[data-quorvi-restaurant-customer-preferences]").textContent;
/**
 * Finds a box by how its label begins, so the rest, such as "(separados por coma)", needn't be
 * repeated.
 */
const findBox = (label: string) =>
  [...document.querySelectorAll("label")]
    .find(({ textContent }) => textContent?.startsWith(label))
    ?.querySelector("input") ?? find<HTMLInputElement>(`no box ${label}`);
/**
 * Waits for what the click sets off, which reading and saving need; plain `click` is enough for
 * steps that stay within the form.
 */
const press = (name: string) => act(async () => findButton(name).click());

test("an answer about one diner is never shown for the next one", async () => {
  // Replaced below by the resolver of the pending request, so the test itself picks the moment of
  // the reply.
  let answer = (_reply: object) => {};
  await show("ana");
  expect(readCard()).toContain("maní");
  expect(readCard()).toContain("2 plato(s) o bebida(s)");
  // Holds for one call only: Ana's refresh hangs, while the read for Luis is answered as usual.
  cloud.restaurantCustomerProfileGet.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  await press("Actualizar preferencias");
  await show("luis");
  // Ana's reply arrives with Luis on the page, and must neither change his card nor raise a
  // notification.
  await act(async () => answer({ profile: profiles.ana }));
  expect(readCard()).toContain("El comensal no ha autorizado guardar preferencias gastronómicas.");
  expect(showNotification).not.toHaveBeenCalled();
  await show("general", { isGeneralCustomer: true });
  expect(document.querySelector("[data-quorvi-restaurant-customer-preferences]")).toBeNull();
});

test("consent that is given back keeps what was liked, and not the promotions; a form that failed is the same one again", async () => {
  await show("ana");
  click(findButton("Editar"));
  const consent = findBox("Consentimiento para preferencias");
  click(consent);
  findButton("Revocar y borrar");
  expect(find('[role="dialog"]').textContent).toContain("Guardar revocará el consentimiento");
  click(consent);
  // The stored profile had this consent, so an empty box shows that it was lost by unticking the
  // first one.
  expect(findBox("Consentimiento separado para promociones").checked).toBe(false);
  const allergens: TextField = findBox("Alérgenos declarados");
  allergens.select();
  // Typed in two steps, because the comma and space at the end must survive until the next
  // allergen follows.
  insert(allergens, "maní, ");
  insert(allergens, "mariscos");
  expect(allergens.value).toBe("maní, mariscos");

  cloud.restaurantCustomerProfileSave.mockRejectedValueOnce(new Error("Sin respuesta"));
  await press("Guardar preferencias");
  expect(showNotification).toHaveBeenLastCalledWith("Sin respuesta", "error");
  cloud.restaurantCustomerProfileSave.mockImplementationOnce(async ({ profile }) => ({ profile }));
  await press("Guardar preferencias");
  expect(showNotification).toHaveBeenLastCalledWith("Preferencias guardadas con consentimiento.", "success");
  const [lost, sent] = cloud.restaurantCustomerProfileSave.mock.calls.map(([request]) => request);
  // Equal requests include equal action ids, so the second attempt counts as the same action as
  // the lost one.
  expect(sent).toEqual(lost);
  expect(sent).toMatchObject({
    ...account,
    customerId: "ana",
    expectedRevision: 4,
    profile: { allergens: ["maní", "mariscos"], marketingConsent: { accepted: false, channels: [] } },
  });
  // The card shows the answer to the save; no new read was needed.
  expect(readCard()).toContain("maní, mariscos");
});
