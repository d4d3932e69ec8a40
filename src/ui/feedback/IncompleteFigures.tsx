/** For a device that is new to a store, and without a network before it had read all that was sold there. */
export function IncompleteFigures() {
  return (
    <p className="rounded-control bg-warn-ground px-3 py-2 text-small text-warn">
      Este dispositivo aún no tiene todas las ventas: las cifras están incompletas. Se completan con conexión.
    </p>
  );
}
