import { act } from "react";
import { expect, test, vi } from "vitest";
import { find, insert, listFaults, prepareTestPage, type TextField } from "../../../ui/controls/testing/testPage";
import { getPublicClientAccessKey, getPublicClientKey } from "../../customerForm/savedBuyer";
import BuyerFormDialog from "./BuyerFormDialog";

const buyersClient = vi.hoisted(() => ({ getCustomerForm: vi.fn(), submitCustomerForm: vi.fn() }));
vi.mock("../../../core/backend/buyersClient", () => ({ buyersClient }));

const show = prepareTestPage();

test("known data are sent again only after an order that came back, and never what the store no longer asks", async () => {
  localStorage.setItem(getPublicClientKey("faro"), "f1");
  localStorage.setItem(getPublicClientAccessKey("faro"), "secret");
  const eva = { catalogId: "faro", name: "Eva Ruiz", phone: "3001234567", document: "1020" };
  buyersClient.getCustomerForm.mockResolvedValue({ form: eva });
  buyersClient.submitCustomerForm.mockResolvedValue({ id: "f2", accessToken: "secret" });
  const fields = [{ id: "document", state: "hidden" }];
  const catalog = { id: "faro", ownerUid: "ana", storeId: "s1", publicCustomerFormConfig: { fields } };
  const onSaved = vi.fn();
  const page = { catalog, onSaved, themeStyle: {}, restaurantMode: false, paymentIntent: false };
  show(<BuyerFormDialog {...page} onNotice={vi.fn()} onClose={vi.fn()} />);
  await act(async () => {});
  expect(find<HTMLInputElement>("input").value).toBe("Eva Ruiz");
  const send = () => act(async () => find<HTMLFormElement>("form").requestSubmit());

  await send();
  expect(buyersClient.submitCustomerForm).not.toHaveBeenCalled();
  await send();
  const form = expect.objectContaining({ name: "Eva Ruiz", document: "" });
  const sent = { previousFormId: "f1", accessToken: "secret", createInboxEntry: false, form };
  expect(buyersClient.submitCustomerForm).toHaveBeenCalledExactlyOnceWith(expect.objectContaining(sent));
  expect(onSaved.mock.calls.map(([{ id }]) => id)).toEqual(["f1", "f2"]);
});

test("a telephone that lacks a digit is refused at its field", async () => {
  const catalog = { id: "luna", ownerUid: "ana", storeId: "s1" };
  const page = { catalog, onSaved: vi.fn(), themeStyle: {}, restaurantMode: false, paymentIntent: true };
  show(<BuyerFormDialog {...page} onNotice={vi.fn()} onClose={vi.fn()} />);
  insert(find<TextField>("[autocomplete=name]"), "Eva Ruiz");
  insert(find<TextField>("[autocomplete=tel-national]"), "300 123 456");
  buyersClient.submitCustomerForm.mockClear();
  await act(async () => find<HTMLFormElement>("form").requestSubmit());
  expect(buyersClient.submitCustomerForm).not.toHaveBeenCalled();
  expect(listFaults()).toEqual(["Escribe el número completo, como 300 123 4567."]);
});

test.each([true, false])("whoever has an order brought says where they live: %s", async (isBrought) => {
  const catalog = { id: `home-${isBrought}`, ownerUid: "ana", storeId: "s1" };
  const page = { catalog, onSaved: vi.fn(), themeStyle: {}, restaurantMode: true, paymentIntent: false };
  show(<BuyerFormDialog {...page} isBrought={isBrought} onNotice={vi.fn()} onClose={vi.fn()} />);
  insert(find<TextField>("[autocomplete=name]"), "Eva Ruiz");
  insert(find<TextField>("[autocomplete=tel-national]"), "300 123 4567");
  await act(async () => find<HTMLFormElement>("form").requestSubmit());
  expect(find("[autocomplete=street-address]").getAttribute("aria-invalid")).toBe(String(isBrought));
  expect(page.onSaved).toHaveBeenCalledTimes(isBrought ? 0 : 1);
});
