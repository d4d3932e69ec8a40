/*
 * Checks how a failed guide request is put into words: what the carrier may have received gets the
 * full explanation with advice to look at its portal, and what never reached it keeps its own
 * message alone.
 */
import { expect, test } from "vitest";
import type { Fields } from "../../../core/rules/cloudValues";
import { formatGuideRequestError, UnsentGuideRequest } from "./guideErrors";

/**
 * The details sit on the error itself, beside its message, which is where formatGuideRequestError
 * reads them.
 */
const fail = (message: string, details?: Fields) => Object.assign(new Error(message), { details });
const asServerPage = "99Envios devolvio una pagina HTML de error del servidor.";
const asPage = "99Envios devolvio una pagina HTML de error en vez de una respuesta JSON.";

test.each([
  { what: "words of its own", error: fail("Sin cupo.", { status: 422 }), says: "Estado: 422. Sin cupo. Antes" },
  {
    what: "the carrier's words",
    error: fail("99Envios preenvio respondio 500.", { providerBody: { summary: "Sin cobertura." } }),
    says: "99Envios respondio: Sin cobertura. Antes",
  },
  {
    what: "a page of its server",
    error: fail("x", { providerBody: { raw: "<!DOCTYPE html><title>Server Error</title>" } }),
    says: asServerPage,
  },
  {
    what: "a page with a title",
    error: fail("x", { providerBody: { bodyType: "html", title: "500" } }),
    says: asServerPage,
  },
  { what: "some page", error: fail("<html><body>Adiós</body>"), says: `99Envios respondio: ${asPage} Antes` },
])("a failure with $what is explained, and never shows the page itself", ({ error, says }) => {
  const message = formatGuideRequestError(error);
  expect(message).toContain(says);
  // Anchored at both ends, so the advice about the portal has to come last. The s flag lets the
  // middle span line breaks.
  expect(message).toMatch(
    /^No se pudo generar la guia en 99Envios\. La cotizacion esta guardada.*portal de 99Envios\.$/s,
  );
});

// The first is known by how its message begins, the second by its class.
test.each([
  fail("El nombre del cliente debe estar completo. No es posible generar la guia con un solo nombre."),
  new UnsentGuideRequest("El pedido ya no está disponible."),
])("what 99Envios never heard of is told alone: %s", (error) => {
  expect(formatGuideRequestError(error)).toBe(error.message);
});
