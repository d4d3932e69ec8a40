/*
 * Supplies the end of the home page as one string: common questions, a last call to sign in, and
 * the footer. It is built when the module loads, so the year is left as a placeholder, and
 * mountQuorviLandingPage passes the current year along with the template.
 */
import "./closing.css";
import { brandMark } from "../brandMark";
import { icon } from "../icons";

/**
 * These texts enter the markup unescaped and in this order, so characters with a meaning in HTML
 * must be written as entities.
 */
const QUESTIONS = [
  {
    question: "¿Qué puedo manejar con Quorvi?",
    answer:
      "Las ventas en el punto de venta, el inventario, los clientes, los fiados, los pedidos, los proveedores y las finanzas, en una sola app para celular y computador. Además, un catálogo público con los productos de tu tienda.",
  },
  {
    question: "¿Sirve como app de contabilidad?",
    answer:
      "Quorvi organiza ingresos, gastos, capital, utilidad y movimientos de dinero. Sus reportes y exportaciones te ayudan a revisar las cuentas con tu contador.",
  },
  {
    question: "¿Emite factura electrónica?",
    answer:
      "La factura electrónica está en preparación y todavía no se ofrece como servicio general. Hoy manejas ventas y recibos; para emitir facturas necesitarás primero la habilitación correspondiente.",
  },
];

/**
 * The small element must remain a direct child of the footer, because bindLandingPage looks for it
 * there to update the year. The footer's links to page sections rely on the ids funciones and
 * descargas, which the features and downloads sections carry. The image in the final call is
 * hidden from assistive technology as decoration.
 */
export const closing = `
<section class="section" aria-labelledby="quorvi-business-questions">
  <header class="section__intro">
    <h2 id="quorvi-business-questions">La administración y las cuentas de tu negocio</h2>
  </header>
  <div class="questions">${QUESTIONS.map(({ question, answer }) => `<article><h3>${question}</h3><p>${answer}</p></article>`).join("")}</div>
</section>
<section class="final" data-reveal="up">
  <div>
    <p class="eyebrow">Empieza hoy</p>
    <h2>Tu próxima venta puede quedar en Quorvi</h2>
    <p>Entra con tu cuenta de Google, crea tu negocio y registra el primer producto.</p>
    <a class="button button--primary" href="/login">Comenzar con Quorvi${icon("arrowRight", 18)}</a>
  </div>
  <span class="final__orb" aria-hidden="true">${brandMark}</span>
</section>
<footer class="quorvi-footer">
  <p><a class="brand" href="/" aria-label="Quorvi, inicio">${brandMark}<span>Quorvi</span></a>La app para manejar tu negocio.</p>
  <nav aria-label="Enlaces del sitio">
    <a href="#funciones">Funciones</a>
    <a href="#descargas">Descargas</a>
    <a href="/beta">Programa beta</a>
    <a href="/privacidad">Privacidad</a>
    <a href="/login">Iniciar sesión</a>
  </nav>
  <small>© {{QUORVI_YEAR}} Quorvi. Hecho para los negocios de Colombia.</small>
</footer>`;
