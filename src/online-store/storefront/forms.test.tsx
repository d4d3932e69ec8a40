// @vitest-environment jsdom
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { readPremiumSectionSettings } from "../../store-design/sectionSettings/sectionSettings";
import {
  click,
  find,
  findButton,
  insert,
  listFaults,
  prepareTestPage,
  type TextField,
} from "../../ui/controls/testing/testPage";
import { PageForm } from "./builderSections/form/PageForm";
import PremiumCustomerDataForm from "./PremiumCustomerDataForm";
import type { SectionSurroundings } from "./storefrontProps";

/**
 * Vitest moves vi.mock above the imports, so the object that its factory returns has to exist by
 * then, which vi.hoisted ensures. Both forms then reach these two mocks instead of the backend.
 */
const buyersClient = vi.hoisted(() => ({ getCustomerForm: vi.fn(), submitCustomerForm: vi.fn() }));
vi.mock("../../core/backend/buyersClient", () => ({ buyersClient }));

const show = prepareTestPage();
// A reset also drops the prepared answers, so the success set up in the first test can't answer
// for the second.
beforeEach(() => buyersClient.submitCustomerForm.mockReset());

const write = (name: string, text: string) => insert(find<TextField>(`[aria-label="${name}"]`), text);
/**
 * Unlike submit(), requestSubmit() fires the submit event, so the form's own handler and checks
 * run. The async act waits for the state changes that follow.
 */
const send = () => act(async () => find<HTMLFormElement>("form").requestSubmit());
const consent = () => find<HTMLInputElement>('[type="checkbox"]');

test("what a visitor writes on a page is sent with their consent, once for all tries, and the next time is another form", async () => {
  const formFields = [
    { id: "field-name", label: "Nombre completo", required: true },
    { id: "field-phone", label: "Celular", type: "phone" },
    { id: "field-need", label: "¿Qué necesita?", type: "message" },
    { id: "field-secret", label: "Antes se preguntaba", visibility: "hidden" },
  ];
  const settings = readPremiumSectionSettings("newsletter", { formFields });
  const store = { catalogId: "faro", restaurantMode: false };
  const page = <PageForm sectionId="cotizar" settings={settings} store={store as SectionSurroundings} />;
  show(page);
  await send();
  // Of the four fields only the name is required, so the empty form shows one fault.
  expect(listFaults()).toHaveLength(1);
  write("Nombre completo *", "Eva Ruiz");
  write("Celular", "300 1234");
  write("¿Qué necesita?", "Una torta");
  // The visitor looks at another page of the store before sending the form.
  show(null);
  // The page was taken down and is put up again. The answers checked below were written before
  // that, so they have to outlive the component.
  show(page);
  await send();
  // Name and phone are filled in by now, so it is the unticked consent that holds this submission
  // back.
  expect(buyersClient.submitCustomerForm).not.toHaveBeenCalled();

  click(consent());
  // The first call fails and all later ones succeed. The three sends below are therefore a lost
  // try, its repetition and a new form.
  buyersClient.submitCustomerForm.mockRejectedValueOnce(new Error("lost")).mockResolvedValue({ id: "f1" });
  await send();
  expect(find('[role="alert"]').textContent).toContain("Revisa tu conexion");
  await send();
  expect(find('[role="status"]').textContent).toContain("Recibimos tus datos");
  click(findButton("Enviar otro mensaje"));
  // Consent belongs to a single form, so the next one starts unticked and has to be agreed to
  // again.
  expect(consent().checked).toBe(false);
  write("Nombre completo *", "Eva Ruiz");
  click(consent());
  await send();

  const sent = buyersClient.submitCustomerForm.mock.calls.map(([submission]) => submission);
  // The phone loses its space on the way: "300 1234" is sent as "3001234".
  expect(sent[0]).toMatchObject({
    catalogId: "faro",
    sectionId: "cotizar",
    createInboxEntry: true,
    form: {
      name: "Eva Ruiz",
      phone: "3001234",
      answers: expect.arrayContaining([expect.objectContaining({ label: "¿Qué necesita?", value: "Una torta" })]),
    },
  });
  // The repetition equals the lost try in every field, the access token included, so both can be
  // recognised as the same form.
  expect(sent[1]).toEqual(sent[0]);
  // A new message has a token of its own, even though the same visitor writes it.
  expect(sent[2].accessToken).not.toBe(sent[0].accessToken);
});

test("an order waits for the buyer's consent, and nothing closes the form while it is saved", async () => {
  const catalog = { id: "faro-pedidos", ownerUid: "ana", storeId: "s1" };
  const onClose = vi.fn();
  const onSaved = vi.fn();
  const page = { catalog, onSaved, onClose, themeStyle: {}, restaurantMode: false, paymentIntent: false };
  show(<PremiumCustomerDataForm {...page} onNotice={vi.fn()} />);
  write("Nombre completo *", "Eva Ruiz");
  write("WhatsApp *", "+57 300-123");
  // The field keeps digits only: "+57 300-123" turns into "57300123" while typing.
  expect(find<TextField>('[aria-label="WhatsApp *"]').value).toBe("57300123");
  expect(consent().checked).toBe(false);
  await send();
  expect(buyersClient.submitCustomerForm).not.toHaveBeenCalled();

  click(find("[data-quorvi-modal-backdrop]"));
  expect(onClose).toHaveBeenCalledOnce();

  click(consent());
  // A placeholder until the promise below puts its resolve function here. The save then stays
  // pending until the test calls answer.
  let answer = (_form: object) => {};
  buyersClient.submitCustomerForm.mockReturnValue(
    new Promise<object>((resolve) => {
      answer = resolve;
    }),
  );
  await send();
  // While the save is pending the close button is gone, and a click on the backdrop leaves the
  // count at the one call from before.
  expect(document.querySelector('[aria-label="Cerrar"]')).toBeNull();
  click(find("[data-quorvi-modal-backdrop]"));
  expect(onClose).toHaveBeenCalledOnce();
  await act(async () => answer({ id: "f1", accessToken: "secret" }));
  // The backend's answer holds no name, so the form must have added what the buyer typed.
  expect(onSaved).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: "f1", name: "Eva Ruiz" }));
});
