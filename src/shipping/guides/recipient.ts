import { hasRegisteredValue } from "../../customers/customerList";
import { clipText } from "../quotes/values";

/** Splits a full name: "Ana María Torres Gil" has two given names and two surnames, "Ana Torres" has one of each. */
export function splitRecipientName(fullName: unknown) {
  const words = clipText(fullName).split(/\s+/).filter(Boolean);
  const [nombre = "", primerApellido = ""] = words;
  if (words.length < 3) return { nombre, primerApellido, segundoApellido: null };
  return {
    nombre: words.slice(0, -2).join(" "),
    primerApellido: words.at(-2) ?? "",
    segundoApellido: words.at(-1) ?? "",
  };
}

/** Tells which data for the guide the customer lacks. No carrier makes a guide without them. */
export function findRecipientLack({ name, document }: { name: unknown; document: unknown }) {
  return { surname: !splitRecipientName(name).primerApellido, document: !hasRegisteredValue(document) };
}
