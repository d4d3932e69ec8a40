/** Stands where the stores' catalogs, online stores and customer forms will open. */
export default function BuyersPage() {
  return (
    <main className="mx-auto flex min-h-dvh max-w-sm flex-col justify-center gap-2 p-4 text-center">
      <h1 className="font-semibold text-title">Esta página todavía no está disponible</h1>
      <p className="text-muted">
        Los catálogos y formularios de las tiendas aún no se abren aquí. Escríbele a la tienda.
      </p>
    </main>
  );
}
