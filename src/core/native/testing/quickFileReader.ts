/** Node has no `FileReader`: for tests in which a file goes to the Android shell, whatever it holds. */
export class QuickFileReader {
  result = "data:application/pdf;base64,JVBERg==";
  onload = () => {};
  readAsDataURL = () => this.onload();
}
