import { expect, test } from "vitest";
import { SecretBox } from "../secretBox";
import { maskNumber, readTransferMethod } from "./readTransferMethod";

test.each([
  { number: "91234567801", masked: "••••7801" },
  { number: "52990", masked: "••••90" },
  { number: "tienda@correo.com", masked: "ti••••@correo.com" },
  { number: "yo@correo.com", masked: "y••••@correo.com" },
  { number: "@laesquina", masked: "••••uina" },
  { number: "", masked: "" },
])("$number is shown as $masked", ({ number, masked }) => {
  expect(maskNumber(number)).toBe(masked);
});

test("numbers that the server's key doesn't open any more can be written again", () => {
  const account = { bank: "Banco Andino", number: "91234567801", holderName: "Ana Torres", holderDocument: "52990143" };
  const kept = readTransferMethod(account, undefined, new SecretBox("earlier"));
  const secrets = new SecretBox("present");
  expect(() => readTransferMethod({ ...account, number: "" }, kept, secrets)).toThrow("Escríbelos otra vez.");
  expect(readTransferMethod(account, kept, secrets)).toMatchObject({ id: kept.id, numberMasked: "••••7801" });
});
