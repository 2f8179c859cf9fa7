/** Styles of browser files: class names by the names in the style sheet. */
declare module '*.module.css' {
  const classNames: Readonly<Record<string, string>>
  export default classNames
}
