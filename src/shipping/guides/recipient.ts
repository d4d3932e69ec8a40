import { hasRegisteredValue } from "../../customers/customerList";
import { clipText } from "../quotes/values";

/** "Ana María Torres Gil" has two given names and two surnames; "Ana Torres" one of each. */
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

/** What no carrier makes a guide without, and many a customer hasn't told. */
export function findRecipientLack({ name, document }: { name: unknown; document: unknown }) {
  return { surname: !splitRecipientName(name).primerApellido, document: !hasRegisteredValue(document) };
}
