import { endpoints } from '../../endpoints'
import { goodsTree, itemTree } from './trees'

/** Everybody who works in a store or owns it may see what it sells. */
export const catalogueEndpoints = endpoints('either', {
  'GET /api/staffAppletCommon/getTreeByType': (_, context) => itemTree(context),
  'POST /api/item/getTree': (_, context) => itemTree(context),
  'POST /api/goods/getTree': (query, context) => goodsTree(context, query),
  'GET /api/staffApplet/room/getTreeByType': (query, context) => goodsTree(context, query, 'stocked'),
  'POST /api/staffApplet/room/getTree': (query, context) => goodsTree(context, query, 'storable'),
})
