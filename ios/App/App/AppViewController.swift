import UIKit
import WebKit
import Capacitor

/// A web page that the app shows in a frame finds the same way to the phone as the app itself. So only what the app's
/// own page sends gets through.
class AppViewController: CAPBridgeViewController {
    override func capacitorDidLoad() {
        let receiver = (bridge as! CapacitorBridge).webViewDelegationHandler
        receiver.contentController.removeScriptMessageHandler(forName: "bridge")
        receiver.contentController.add(AppMessages(to: receiver), name: "bridge")
    }
}

private class AppMessages: NSObject, WKScriptMessageHandler {
    private let receiver: WKScriptMessageHandler

    init(to receiver: WKScriptMessageHandler) {
        self.receiver = receiver
    }

    func userContentController(_ userContentController: WKUserContentController, didReceive message: WKScriptMessage) {
        if message.frameInfo.isMainFrame {
            receiver.userContentController(userContentController, didReceive: message)
        }
    }
}
