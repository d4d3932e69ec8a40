/*
 * Runs each address through both ways out of a crash and compares the two results as a pair, so a
 * failing row shows both at once. The rows cover staff pages, stores under several path forms and
 * a store on its own host. The mark is the fixed text recovery=1, so no clock is involved.
 */
import { expect, test } from "vitest";
import { buildRecoveryAddress, getHomeAddress } from "./waysBack";

/**
 * On this host the path names no store, so the way home is the bare "/".
 */
const OWN_HOST = "la-esquina.quorvi.localhost";

test.each([
  { address: "/", reload: "/?open=app&recovery=1", home: "/?open=app" },
  { address: "/?open=orders", reload: "/?open=app&recovery=1", home: "/?open=app" },
  { address: "/login", reload: "/login?recovery=1", home: "/?open=app" },
  {
    address: "/catalogo/la-esquina/carrito?payment_session=s1",
    reload: "/catalogo/la-esquina/carrito?payment_session=s1&recovery=1",
    home: "/catalogo/la-esquina",
  },
  { address: "/la-esquina/cafe", reload: "/la-esquina/cafe?recovery=1", home: "/catalogo/la-esquina" },
  { address: "//la-esquina/cafe", reload: "/la-esquina/cafe?recovery=1", home: "/catalogo/la-esquina" },
  { address: "/cliente/la-esquina", reload: "/cliente/la-esquina?recovery=1", home: "/catalogo/la-esquina" },
  { address: "/tienda/la-esquina/sillas", reload: "/tienda/la-esquina/sillas?recovery=1", home: "/tienda/la-esquina" },
  {
    address: "/catalogo/fogon?mesa=4&producto=ajiaco",
    reload: "/catalogo/fogon?mesa=4&producto=ajiaco&recovery=1",
    home: "/catalogo/fogon?mesa=4",
  },
  {
    address: "/catalogo/la-esquina/mayorista/carrito",
    reload: "/catalogo/la-esquina/mayorista/carrito?recovery=1",
    home: "/catalogo/la-esquina/mayorista",
  },
  { host: OWN_HOST, address: "/producto/cafe", reload: "/producto/cafe?recovery=1", home: "/" },
])("after a crash at $address, reloading leads to $reload and the start is $home", (given) => {
  // The address is joined to the host as text because resolving "//la-esquina/cafe" against a base
  // would make la-esquina the host.
  const page = new URL(`http://${given.host ?? "quorvi.localhost"}${given.address}`);
  expect([buildRecoveryAddress(page.pathname, "recovery=1", page), getHomeAddress(page)]).toEqual([
    given.reload,
    given.home,
  ]);
});
