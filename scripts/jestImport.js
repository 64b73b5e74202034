/** For Babel. Jest's plain Node knows no `import()`, so in tests what loads later is required later. */
module.exports = ({ template }) => {
  const later = template.expression('Promise.resolve().then(() => require(FILE))')
  return {
    visitor: {
      Import({ parentPath: call }) {
        call.replaceWith(later({ FILE: call.node.arguments[0] }))
      },
    },
  }
}
