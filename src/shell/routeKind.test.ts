/*
 * Checks which kind of page a host and path open, using the application's plain host where a row
 * names none.
 */
import { expect, test } from "vitest";
import { resolveAppRouteKind } from "./routeKind";

const STORE = "la-esquina.quorvi.localhost";

// The first two rows pin the order of the checks: /cliente/ wins over a store's subdomain, which
// in turn wins over /tienda/.
test.each([
  { hostname: STORE, pathname: "/cliente/abc", kind: "customer-form" },
  { hostname: STORE, pathname: "/tienda/abc", kind: "catalog" },
  { pathname: "/tienda/abc", kind: "premium-store" },
  { pathname: "/catalogo/la-esquina", kind: "catalog" },
  { pathname: "/CATALOGO/LA-ESQUINA", kind: "catalog" },
  { pathname: "/la-esquina/sobre-nosotros", kind: "catalog" },
  { pathname: "/la-esquina/foto.jpg", kind: "" },
  { pathname: "/catalogo", kind: "" },
  { pathname: "/perfiles/abc", kind: "" },
  { pathname: "/login", kind: "" },
])("$hostname$pathname opens '$kind'", ({ pathname, hostname = "quorvi.localhost", kind }) => {
  expect(resolveAppRouteKind({ pathname, hostname })).toBe(kind);
});
