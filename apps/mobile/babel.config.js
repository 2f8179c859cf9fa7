/**
 * A list of shared/ would bring all of its files with it. So each name is imported by itself, and metro.config.js finds
 * the file that defines it.
 */
const importEachName = ({ types }) => ({
  visitor: {
    ImportDeclaration(path) {
      const { specifiers, source } = path.node
      if (!/^@corvane\/shared\/\w+$/.test(source.value)) return
      path.replaceWithMultiple(
        specifiers.map((specifier) => {
          const request = `${source.value}#${specifier.imported.name}`
          return types.importDeclaration([specifier], types.stringLiteral(request))
        }),
      )
    },
  },
})

module.exports = {
  // Phones evaluate a module when something of it is used for the first time.
  presets: [['babel-preset-expo', { native: { lazyImports: () => true } }]],
  plugins: [importEachName],
}
