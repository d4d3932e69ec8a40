/*
 * Checks which kind of buyers' page an address belongs to, and that the staff's own addresses give
 * undefined. Each row is resolved from path and host alone; rows without a host use the bare
 * domain, where only the path can decide.
 */
import { expect, test } from "vitest";
import { resolvePublicRouteKind } from "./publicRouteKind";

/**
 * The capitals and the port must not matter: the port is cut off at the colon before the host is
 * examined.
 */
const STORE = "La-Esquina.quorvi.localhost:5173";

test.each([
  { pathname: "/cliente/abc", hostname: STORE, kind: "customer-form" },
  { pathname: "/", hostname: STORE, kind: "storefront" },
  { pathname: "/login", hostname: STORE, kind: "storefront" },
  { pathname: "/", hostname: "www.quorvi.localhost", kind: undefined },
  { pathname: "/", hostname: "a.b.quorvi.localhost", kind: undefined },
  { pathname: "/", hostname: "-a.quorvi.localhost", kind: undefined },
  { pathname: "/TIENDA/la-esquina", kind: "premium-store" },
  { pathname: "/catalogo/la-esquina/cafe/1", kind: "catalog" },
  { pathname: "/catalog?x", kind: "catalog" },
  { pathname: "/catalogos", kind: undefined },
  { pathname: "/la-esquina/cafe", kind: "catalog" },
  { pathname: "/la-esquina/cafe/1", kind: undefined },
  { pathname: "/la.esquina/cafe", kind: undefined },
  { pathname: "/perfiles/ana", kind: undefined },
  { pathname: "/%6Cogin/x", kind: undefined },
  { pathname: "/%zz/cafe", kind: "catalog" },
  { pathname: "/login", kind: undefined },
])("$hostname$pathname is $kind", ({ pathname, hostname = "quorvi.localhost", kind }) => {
  expect(resolvePublicRouteKind({ pathname, hostname })).toBe(kind);
});
