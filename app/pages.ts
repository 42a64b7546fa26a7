import { page, type WindowStyle } from './frame/table'

/** A sheet or dialog over the page that opened it. */
const layer: WindowStyle = { overlay: true }

/** A ranking of a store's staff: the page finds out by its route which one it is. */
const staffRanking = (title: string) =>
  page(() => import('./pages/mrwPage/report/staffRanking/index.vue'), {
    title,
    ownHeader: true,
    pullDown: true,
  })

/** Every page of the app: its file and its window. */
export const pages = {
  /* Start, sign-in and common pages */

  'pages/initPage': page(() => import('./pages/initPage.vue'), {
    ownHeader: true,
    pullDown: true,
  }),
  'pages/login/login': page(() => import('./pages/login/login.vue'), {
    title: '登录',
    ownHeader: true,
    noBounce: true,
  }),
  'pages/mine/changeStore': page(() => import('./pages/mine/changeStore.vue'), {
    title: '门店列表',
    pullDown: true,
  }),
  'pages/common/chooseTime': page(() => import('./pages/common/chooseTime.vue'), {
    title: '选择时间跨度',
    ...layer,
  }),
  'pages/common/tipsPage': page(() => import('./pages/common/tipsPage.vue'), {
    title: '弹窗提示页面',
    ...layer,
  }),
  'pages/webview/webview': page(() => import('./pages/webview/webview.vue')),

  /* The tabs of the staff */

  'pages/studio': page(() => import('./pages/studio.vue'), {
    title: '工作台',
    ownHeader: true,
    pullDown: true,
    tab: true,
    msgPopup: true,
  }),
  'pages/data/index': page(() => import('./pages/data/index.vue'), {
    title: '业绩',
    ownHeader: true,
    pullDown: true,
    tab: true,
    msgPopup: true,
  }),
  'pages/needWork/index': page(() => import('./pages/needWork/index.vue'), {
    title: '消息',
    ownHeader: true,
    pullDown: true,
    tab: true,
    msgPopup: true,
  }),
  'pages/mineIndex/userIndex': page(() => import('./pages/mineIndex/userIndex.vue'), {
    title: '我的',
    ownHeader: true,
    pullDown: true,
    tab: true,
    msgPopup: true,
  }),

  /* Workbench: its arrangement, its cards, quick operations and the real-time figures */

  'pages/setStudio/index': page(() => import('./pages/setStudio/index.vue'), {
    ownHeader: true,
    msgPopup: true,
  }),
  'pages/setStudio/allMenu': page(() => import('./pages/setStudio/allMenu.vue'), {
    title: '全部应用',
    msgPopup: true,
  }),
  'pages/setStudio/clockLog': page(() => import('./pages/setStudio/clockLog.vue'), {
    ownHeader: true,
    pullDown: true,
    msgPopup: true,
  }),
  'pages/setStudio/setOnSite': page(() => import('./pages/setStudio/setOnSite.vue'), {
    title: '场内提醒设置',
    msgPopup: true,
  }),
  'pages/setStudio/setPaddengerFlow': page(() => import('./pages/setStudio/setPaddengerFlow.vue'), {
    title: '实时客流统计方式',
    msgPopup: true,
  }),
  'pages/setStudio/setRoomReminder': page(() => import('./pages/setStudio/setRoomReminder.vue'), {
    title: '有客房间提醒',
    msgPopup: true,
  }),
  'pages/speedy/index': page(() => import('./pages/speedy/index.vue'), { title: '快捷操作' }),
  'pages/storeOperations/realData': page(() => import('./pages/storeOperations/realData.vue'), {
    title: '实时数据',
    msgPopup: true,
  }),

  /* Boards of rooms and technicians */

  'pages/quickItem/roomTech/index': page(() => import('./pages/quickItem/roomTech/index.vue'), {
    title: '房态技师',
    ownHeader: true,
    pullDown: true,
    msgPopup: true,
  }),
  'pages/quickItem/roomTech/roomSetting': page(() => import('./pages/quickItem/roomTech/roomSetting.vue'), {
    title: '个性化设置',
    msgPopup: true,
  }),
  'pages/quickItem/roomTech/techSetting': page(() => import('./pages/quickItem/roomTech/techSetting.vue'), {
    title: '个性化设置',
    msgPopup: true,
  }),

  /* One room, one technician, dispatching */

  'pages/homeTach/homeDetail': page(() => import('./pages/homeTach/homeDetail.vue'), {
    title: '房间详情',
    ownHeader: true,
    msgPopup: true,
  }),
  'pages/homeTach/roomDetail': page(() => import('./pages/homeTach/roomDetail.vue'), {
    title: '房间详情',
    pullDown: true,
    msgPopup: true,
  }),
  'pages/homeTach/staffDetail': page(() => import('./pages/homeTach/staffDetail.vue'), {
    title: '技师详情',
    ownHeader: true,
    msgPopup: true,
  }),
  'pages/dispatch/index': page(() => import('./pages/dispatch/index.vue'), {
    title: '调派技师',
    msgPopup: true,
  }),
  'pages/departure/room/index': page(() => import('./pages/departure/room/index.vue'), {
    title: '房间预离',
    pullDown: true,
    msgPopup: true,
  }),
  'pages/departure/technician/index': page(() => import('./pages/departure/technician/index.vue'), {
    title: '技师预离',
    ownHeader: true,
    msgPopup: true,
  }),
  'pages/departure/technician/detail': page(() => import('./pages/departure/technician/detail.vue'), {
    title: '预离详情',
    pullDown: true,
  }),
  'pages/searchHouse/index': page(() => import('./pages/searchHouse/index.vue'), {
    title: '选择房间',
    msgPopup: true,
  }),
  'pages/storeOperations/unitedRoom': page(() => import('./pages/storeOperations/unitedRoom.vue'), {
    title: '房间联房',
    msgPopup: true,
  }),
  'pages/storeOperations/cleanRoom': page(() => import('./pages/storeOperations/cleanRoom.vue'), {
    title: '打扫房间',
    msgPopup: true,
  }),
  'pages/storeOperations/roomCommission': page(() => import('./pages/storeOperations/roomCommission.vue'), {
    title: '房扫提成',
    msgPopup: true,
  }),

  /* Hand tags and room cards */

  'pages/storeOperations/handManagement': page(() => import('./pages/storeOperations/handManagement.vue'), {
    title: '手牌管理',
    ownHeader: true,
    pullDown: true,
    msgPopup: true,
  }),
  'pages/storeOperations/handOperations': page(() => import('./pages/storeOperations/handOperations.vue'), {
    title: '手牌详情',
    ownHeader: true,
    msgPopup: true,
  }),
  'pages/storeOperations/handDetail': page(() => import('./pages/storeOperations/handDetail.vue'), {
    title: '手牌详情',
    pullDown: true,
    msgPopup: true,
  }),
  'pages/storeOperations/unitedHand': page(() => import('./pages/storeOperations/unitedHand.vue'), {
    title: '联牌',
    msgPopup: true,
  }),
  'pages/storeOperations/localSettings': page(() => import('./pages/storeOperations/localSettings.vue'), {
    title: '本机设置',
  }),
  'pages/searchHand/index': page(() => import('./pages/searchHand/index.vue'), {
    title: '选择手牌',
    msgPopup: true,
  }),
  'pages/bindRoomCard/index': page(() => import('./pages/bindRoomCard/index.vue'), {
    title: '选择房卡',
    ownHeader: true,
    msgPopup: true,
  }),

  /* Ordering and the till: coupons, reductions, count cards, group-buy vouchers */

  'pages/newConsumer/index': page(() => import('./pages/newConsumer/index.vue'), {
    title: '新增消费',
    msgPopup: true,
  }),
  'pages/checkOut/index': page(() => import('./pages/checkOut/index.vue'), {
    title: '结账收银',
    ownHeader: true,
    msgPopup: true,
  }),
  'pages/coupon/index': page(() => import('./pages/coupon/index.vue'), {
    title: '可用优惠券',
    msgPopup: true,
  }),
  'pages/derate/index': page(() => import('./pages/derate/index.vue'), { title: '可用减免', msgPopup: true }),
  'pages/count/index': page(() => import('./pages/count/index.vue'), { title: '可用抵扣券', msgPopup: true }),
  'pages/groupbuy/index': page(() => import('./pages/groupbuy/index.vue'), {
    title: '团购核销',
    msgPopup: true,
  }),

  /* Members, card sales and recharges */

  'pages/memberQuery/index': page(() => import('./pages/memberQuery/index.vue'), {
    title: '会员查询',
    msgPopup: true,
  }),
  'pages/memberQuery/vipDetail': page(() => import('./pages/memberQuery/vipDetail.vue'), {
    title: '会员详情',
    ownHeader: true,
    msgPopup: true,
  }),
  'pages/searchVip/index': page(() => import('./pages/searchVip/index.vue'), {
    title: '查询会员',
    msgPopup: true,
  }),
  'pages/storeOperations/memberQuery': page(() => import('./pages/storeOperations/memberQuery.vue'), {
    title: '会员查询',
    msgPopup: true,
  }),
  'pages/storeOperations/vipDetail': page(() => import('./pages/storeOperations/vipDetail.vue'), {
    title: '会员详情',
    ownHeader: true,
    msgPopup: true,
  }),
  'pages/storeOperations/createdCardIndex': page(
    () => import('./pages/storeOperations/createdCardIndex.vue'),
    { title: '办卡', msgPopup: true },
  ),
  'pages/storeOperations/createdCard': page(() => import('./pages/storeOperations/createdCard.vue'), {
    title: '办卡信息',
  }),
  'pages/storeOperations/rechargeCard': page(() => import('./pages/storeOperations/rechargeCard.vue'), {
    title: '充值',
    msgPopup: true,
  }),
  'pages/storeOperations/rechargeCardOrCardCheckout': page(
    () => import('./pages/storeOperations/rechargeCardOrCardCheckout.vue'),
    { title: '结账', ownHeader: true },
  ),
  'pages/storeOperations/extraGive': page(() => import('./pages/storeOperations/extraGive.vue'), {
    title: '额外赠送',
  }),

  /* Stored wine */

  'pages/wine/addWine': page(() => import('./pages/wine/addWine.vue'), { title: '存酒', msgPopup: true }),
  'pages/wine/delWine': page(() => import('./pages/wine/delWine.vue'), { title: '取酒', msgPopup: true }),
  'pages/wine/selectWineVip': page(() => import('./pages/wine/selectWineVip.vue'), {
    title: '选择会员',
    msgPopup: true,
  }),
  'pages/wine/wineDetailList': page(() => import('./pages/wine/wineDetailList.vue'), {
    title: '酒水存取明细',
    pullDown: true,
    msgPopup: true,
  }),

  /* Bookings and waiting guests */

  'pages/storeOperations/register': page(() => import('./pages/storeOperations/register.vue'), {
    title: '预约登记',
    msgPopup: true,
  }),
  'pages/storeOperations/appointmentInfo': page(() => import('./pages/storeOperations/appointmentInfo.vue'), {
    title: '预约信息',
    pullDown: true,
    msgPopup: true,
  }),
  'pages/storeOperations/preShow': page(() => import('./pages/storeOperations/preShow.vue'), {
    title: '预约入客',
  }),
  'pages/storeOperations/wait': page(() => import('./pages/storeOperations/wait.vue'), {
    title: '客人等待',
    pullDown: true,
    msgPopup: true,
  }),
  'pages/quickItem/myReservation/reservation': page(
    () => import('./pages/quickItem/myReservation/reservation.vue'),
    {
      title: '我的预约',
      pullDown: true,
      msgPopup: true,
    },
  ),
  'pages/quickItem/myReservation/cancelReservation': page(
    () => import('./pages/quickItem/myReservation/cancelReservation.vue'),
    { title: '取消预约', ...layer },
  ),
  'pages/quickItem/myReservation/delayedReservation': page(
    () => import('./pages/quickItem/myReservation/delayedReservation.vue'),
    { title: '预约延时', ...layer },
  ),
  'pages/quickItem/myReservation/IncomingReservation': page(
    () => import('./pages/quickItem/myReservation/IncomingReservation.vue'),
    { title: '预约入客', ...layer },
  ),
  'pages/quickItem/myWaiting/waiting': page(() => import('./pages/quickItem/myWaiting/waiting.vue'), {
    title: '我的等待',
    pullDown: true,
    msgPopup: true,
  }),

  /* A technician's own clock, and calls */

  'pages/workIndex/index': page(() => import('./pages/workIndex/index.vue'), {
    title: '工作',
    ownHeader: true,
    pullDown: true,
  }),
  'pages/work/replacePro': page(() => import('./pages/work/replacePro.vue'), { title: '更换项目' }),
  'pages/work/addClock': page(() => import('./pages/work/addClock.vue'), { title: '加钟', ...layer }),
  'pages/work/preregistration': page(() => import('./pages/work/preregistration.vue'), { title: '预约登记' }),
  'pages/work/shopping': page(() => import('./pages/work/shopping.vue'), {
    title: '商品',
    ownHeader: true,
    noBounce: true,
  }),
  'pages/work/shopCart': page(() => import('./pages/work/shopCart.vue'), {
    title: '购物车',
    ownHeader: true,
  }),
  'pages/work/createCall': page(() => import('./pages/work/createCall.vue'), { title: '新增呼叫' }),
  'pages/work/reportClock': page(() => import('./pages/work/reportClock.vue'), { title: '报钟', ...layer }),
  'pages/work/customPage': page(() => import('./pages/work/customPage.vue'), layer),
  'pages/work/customPage2': page(() => import('./pages/work/customPage2.vue'), layer),
  'pages/work/roomChange': page(() => import('./pages/work/roomChange.vue'), { title: '技师换房' }),
  'pages/work/setReportClock': page(() => import('./pages/work/setReportClock.vue'), { title: '安排报钟' }),
  'pages/createCall/index': page(() => import('./pages/createCall/index.vue'), {
    title: '新增呼叫',
    msgPopup: true,
  }),

  /* Attendance */

  'pages/quickItem/signIn/signIn': page(() => import('./pages/quickItem/signIn/signIn.vue'), {
    title: '考勤打卡',
    ownHeader: true,
    pullDown: true,
    msgPopup: true,
  }),
  'pages/quickItem/signIn/signInTips': page(() => import('./pages/quickItem/signIn/signInTips.vue'), {
    title: '取消打卡弹窗',
    ...layer,
  }),
  'pages/quickItem/mySchedule/schedule': page(() => import('./pages/quickItem/mySchedule/schedule.vue'), {
    title: '我的排班',
    pullDown: true,
    msgPopup: true,
  }),
  'pages/quickItem/mySchedule/scheduleMonth': page(
    () => import('./pages/quickItem/mySchedule/scheduleMonth.vue'),
    { title: '选择月份', ...layer },
  ),
  'pages/attendanceSet/index': page(() => import('./pages/attendanceSet/index.vue'), {
    title: '打卡设置',
    msgPopup: true,
  }),
  'pages/storeOperations/checkAttendance': page(() => import('./pages/storeOperations/checkAttendance.vue'), {
    title: '代打卡',
    msgPopup: true,
  }),

  /* Performance and commissions */

  'pages/staffCommission/staffCommissionClassify': page(
    () => import('./pages/staffCommission/staffCommissionClassify.vue'),
    {
      title: '提成分类统计',
      ownHeader: true,
      pullDown: true,
    },
  ),
  'pages/staffCommission/commissionDetails': page(
    () => import('./pages/staffCommission/commissionDetails.vue'),
    {
      title: '提成明细',
      ownHeader: true,
      pullDown: true,
      msgPopup: true,
    },
  ),
  'pages/staffCommission/commissionDescribe': page(
    () => import('./pages/staffCommission/commissionDescribe.vue'),
    {
      title: '提成统计说明',
      ownHeader: true,
      msgPopup: true,
    },
  ),
  'pages/staffCommission/settingInfo': page(() => import('./pages/staffCommission/settingInfo.vue'), {
    title: '设置业绩显示内容',
    msgPopup: true,
  }),
  'pages/staffCommission/chooseItem': page(() => import('./pages/staffCommission/chooseItem.vue'), {
    title: '选择项目',
  }),
  'pages/staffCommission/chooseGoods': page(() => import('./pages/staffCommission/chooseGoods.vue'), {
    title: '选择商品',
  }),
  'pages/staffCommission/chooseCard': page(() => import('./pages/staffCommission/chooseCard.vue'), {
    title: '选择卡类型',
  }),

  /* Stock taking */

  'pages/inventory/index': page(() => import('./pages/inventory/index.vue'), {
    title: '盘点任务',
    ownHeader: true,
    pullDown: true,
    msgPopup: true,
  }),
  'pages/inventory/updateSpecifications': page(() => import('./pages/inventory/updateSpecifications.vue'), {
    title: '更改规格',
    msgPopup: true,
  }),
  'pages/inventory/update': page(() => import('./pages/inventory/update.vue'), {
    title: '盘点商品',
    msgPopup: true,
  }),
  'pages/inventory/submit': page(() => import('./pages/inventory/submit.vue'), {
    title: '提交盘点任务',
    msgPopup: true,
  }),
  'pages/inventory/success': page(() => import('./pages/inventory/success.vue'), {
    title: '盘点完成',
    ownHeader: true,
    msgPopup: true,
  }),

  /* Messages and approvals */

  'pages/mrwPage/todoBillBCDetails': page(() => import('./pages/mrwPage/todoBillBCDetails.vue'), {
    ownHeader: true,
  }),
  'pages/mrwPage/todoBillDetails': page(() => import('./pages/mrwPage/todoBillDetails.vue'), {
    ownHeader: true,
  }),
  'pages/mrwPage/todoDetails': page(() => import('./pages/mrwPage/todoDetails.vue'), { ownHeader: true }),

  /* Pickers that several pages open */

  'pages/storeOperations/chooseItem': page(() => import('./pages/storeOperations/chooseItem.vue'), {
    title: '选择项目',
  }),
  'pages/storeOperations/searchStaff': page(() => import('./pages/storeOperations/searchStaff.vue'), {
    title: '销售员工',
    pullDown: true,
  }),
  'pages/mrwPage/selectItemGood': page(() => import('./pages/mrwPage/selectItemGood.vue'), {
    title: '选择项目商品',
  }),
  'pages/mrwPage/searchStaff': page(() => import('./pages/mrwPage/searchStaff.vue'), { title: '选择员工' }),

  /* The owner's tabs, stores and account */

  'pages/index': page(() => import('./pages/index.vue'), { title: '首页', ownHeader: true, pullDown: true }),
  'pages/report': page(() => import('./pages/report.vue'), {
    title: '报表',
    ownHeader: true,
    pullDown: true,
  }),
  'pages/mine': page(() => import('./pages/mine.vue'), { title: '我的', ownHeader: true, pullDown: true }),
  'pages/mrwPage/store/home': page(() => import('./pages/mrwPage/store/home.vue'), {
    title: '巡店',
    ownHeader: true,
    pullDown: true,
  }),
  'pages/mrwPage/settingTarget': page(() => import('./pages/mrwPage/settingTarget.vue'), {
    title: '设置目标',
  }),
  'pages/mrwPage/toMRWAccount/toMRWAccount': page(
    () => import('./pages/mrwPage/toMRWAccount/toMRWAccount.vue'),
    { title: '成员管理', ownHeader: true },
  ),
  'pages/mrwPage/toMRWAccount/setAuto': page(() => import('./pages/mrwPage/toMRWAccount/setAuto.vue'), {
    title: '设置权限',
  }),
  'pages/mrwPage/toMRWAccount/joiningEnterprise': page(
    () => import('./pages/mrwPage/toMRWAccount/joiningEnterprise.vue'),
    { title: '加入企业', ownHeader: true, shareable: true },
  ),
  'pages/mrwPage/toWeChatAccount': page(() => import('./pages/mrwPage/toWeChatAccount.vue'), {
    title: '绑定微信公众号说明',
  }),

  /* The owner's reports: business */

  'pages/mrwPage/report/businessStatistics': page(
    () => import('./pages/mrwPage/report/businessStatistics/index.vue'),
    { title: '营业统计', ownHeader: true, pullDown: true },
  ),
  'pages/mrwPage/report/saleStatistics': page(
    () => import('./pages/mrwPage/report/saleStatistics/index.vue'),
    { title: '办卡明细', pullDown: true },
  ),
  'pages/mrwPage/report/businessDaySummary': page(
    () => import('./pages/mrwPage/report/businessDaySummary.vue'),
    {
      title: '营业日汇总表',
      ownHeader: true,
      pullDown: true,
    },
  ),
  'pages/mrwPage/report/salesStatisticsTable': page(
    () => import('./pages/mrwPage/report/salesStatisticsTable/index.vue'),
    {
      title: '销量统计表',
      ownHeader: true,
      pullDown: true,
    },
  ),
  'pages/mrwPage/report/clockStatistics': page(
    () => import('./pages/mrwPage/report/clockStatistics/index.vue'),
    { title: '上钟统计表', ownHeader: true, pullDown: true },
  ),
  'pages/mrwPage/report/passengerFlow': page(() => import('./pages/mrwPage/report/passengerFlow/index.vue'), {
    title: '时段客流',
    ownHeader: true,
    pullDown: true,
    msgPopup: true,
  }),

  /* The owner's reports: staff */

  'pages/mrwPage/report/techComSummary': staffRanking('员工提成排名'),
  'pages/mrwPage/report/staffClockCommission': staffRanking('技师上钟排名'),
  'pages/mrwPage/report/staffReception': staffRanking('员工接待排名'),
  'pages/mrwPage/report/staffSale': staffRanking('员工销售提成'),
  'pages/mrwPage/report/employeeCard': staffRanking('员工充卡排名'),
  'pages/mrwPage/report/commissionDetails': page(
    () => import('./pages/mrwPage/report/commissionDetails.vue'),
    { title: '提成详情', ownHeader: true },
  ),

  /* The owner's reports: members */

  'pages/mrwPage/report/memberCardNetWorth': page(
    () => import('./pages/mrwPage/report/memberCardNetWorth.vue'),
    {
      title: '会员卡净值',
      ownHeader: true,
      pullDown: true,
    },
  ),
  'pages/mrwPage/report/memberCardtrend': page(() => import('./pages/mrwPage/report/memberCardtrend.vue'), {
    title: '会员净值趋势',
    ownHeader: true,
    pullDown: true,
  }),
  'pages/mrwPage/report/memberRanking': page(() => import('./pages/mrwPage/report/memberRanking.vue'), {
    title: '会员排名',
    ownHeader: true,
    pullDown: true,
  }),
  'pages/mrwPage/report/memberOperation': page(
    () => import('./pages/mrwPage/report/memberOperation/index.vue'),
    {
      title: '会员操作',
      pullDown: true,
    },
  ),
  'pages/mrwPage/report/vipDetail': page(() => import('./pages/mrwPage/report/vipDetail.vue'), {
    title: '会员详情',
    ownHeader: true,
  }),

  /* Administration of stores */

  'pages/mrwPage/report/sensitiveLog': page(() => import('./pages/mrwPage/report/sensitiveLog/index.vue'), {
    title: '异常操作记录',
    pullDown: true,
  }),
  'pages/mrwPage/report/dataPermissions': page(
    () => import('./pages/mrwPage/report/dataPermissions/index.vue'),
    { title: '数据权限' },
  ),
  'pages/mrwPage/report/closeStore': page(() => import('./pages/mrwPage/report/closeStore/index.vue'), {
    title: '关闭门店',
    ownHeader: true,
  }),
  'pages/mrwPage/report/increment': page(() => import('./pages/mrwPage/report/increment/index.vue'), {
    title: '清除数据',
    ownHeader: true,
  }),
  'pages/mrwPage/report/chooseStore': page(() => import('./pages/mrwPage/report/chooseStore.vue'), {
    title: '选择门店',
  }),
  'pages/mrwPage/report/chooseAccount': page(() => import('./pages/mrwPage/report/chooseAccount.vue'), {
    title: '选择门店',
  }),

  /* Complete pages that nothing in the app opens, or only another of these */

  'pages/common/screenDefault': page(() => import('./pages/common/screenDefault.vue'), {
    title: '通用的筛选页面',
    ...layer,
  }),
  'pages/quickItem/roomTech/room': page(() => import('./pages/quickItem/roomTech/room.vue'), { title: '' }),
  'pages/quickItem/roomTech/tech': page(() => import('./pages/quickItem/roomTech/tech.vue'), { title: '' }),
  'pages/work/moreOption': page(() => import('./pages/work/moreOption.vue'), layer),
  'pages/work/guestCome': page(() => import('./pages/work/guestCome.vue'), { title: '预约入客' }),
  'pages/quickItem/deduct/index': page(() => import('./pages/quickItem/deduct/index.vue'), {
    title: '提成汇总',
    ownHeader: true,
    pullDown: true,
  }),
  'pages/quickItem/deduct/upClock': page(() => import('./pages/quickItem/deduct/upClock.vue'), {
    title: '上钟明细',
    ownHeader: true,
  }),
  'pages/quickItem/deduct/reception': page(() => import('./pages/quickItem/deduct/reception.vue'), {
    title: '接待明细',
    ownHeader: true,
  }),
  'pages/quickItem/deduct/sale': page(() => import('./pages/quickItem/deduct/sale.vue'), {
    title: '销售明细',
    ownHeader: true,
  }),
  'pages/quickItem/deduct/card': page(() => import('./pages/quickItem/deduct/card.vue'), {
    title: '充卡明细',
    ownHeader: true,
  }),
  'pages/quickItem/deduct/detail': page(() => import('./pages/quickItem/deduct/detail.vue'), {
    title: '消费详情',
  }),
  'pages/quickItem/deduct/chooseCate': page(() => import('./pages/quickItem/deduct/chooseCate.vue'), {
    title: '选择类目',
    ...layer,
  }),
  'pages/msg/msgIndex': page(() => import('./pages/msg/msgIndex.vue'), {
    title: '消息',
    ownHeader: true,
    pullDown: true,
  }),
  'pages/todo': page(() => import('./pages/todo.vue'), { title: '待办', pullDown: true }),
  'pages/store': page(() => import('./pages/store.vue'), { title: 'Merrowin', pullDown: true }),
  'pages/mrwPage/report/synchronizeStores': page(
    () => import('./pages/mrwPage/report/synchronizeStores.vue'),
    { title: '同步门店', ownHeader: true },
  ),
}
