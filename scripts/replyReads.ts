import ts from 'typescript'

/** "get" for `get` and `core.get`; empty for other expressions. */
export function nameOf(expression: ts.Node): string {
  const name = ts.isPropertyAccessExpression(expression) ? expression.name : expression
  return ts.isIdentifier(name) ? name.text : ''
}

/**
 * The expressions that read the result of a call, followed through `await`, `catch` and variables. Dropping the result
 * or testing whether there is one doesn't read it.
 */
export function readersOf(value: ts.Node, checker: ts.TypeChecker): ts.Node[] {
  const { parent } = value
  if (ts.isAwaitExpression(parent) || ts.isParenthesizedExpression(parent))
    return readersOf(parent, checker)
  if (ts.isPropertyAccessExpression(parent) && ['catch', 'finally'].includes(parent.name.text))
    return readersOf(parent.parent, checker)
  if (ts.isVariableDeclaration(parent) && ts.isIdentifier(parent.name))
    return mentionsOf(parent.name, checker).flatMap(mention => readersOf(mention, checker))
  const isNegated = ts.isPrefixUnaryExpression(parent) && parent.operator === ts.SyntaxKind.ExclamationToken
  return isNegated || ts.isIfStatement(parent) || ts.isExpressionStatement(parent) || ts.isVoidExpression(parent) ? [] : [parent]
}

function mentionsOf(name: ts.Identifier, checker: ts.TypeChecker): ts.Node[] {
  const variable = checker.getSymbolAtLocation(name)
  const file = name.getSourceFile()
  // The template of a component may read a variable of its script, and so may the importers of a module.
  const mentions: ts.Node[] = name.parent.parent.parent.parent === file ? [name.parent] : []
  const visit = (node: ts.Node) => {
    ts.forEachChild(node, visit)
    if (node === name || !ts.isIdentifier(node) || node.text !== name.text)
      return
    const symbol = ts.isShorthandPropertyAssignment(node.parent) ? checker.getShorthandAssignmentValueSymbol(node.parent) : checker.getSymbolAtLocation(node)
    if (symbol === variable)
      mentions.push(node)
  }
  visit(file)
  return mentions
}
